interface ContentPage {
  id: number;
  title: string;
  /** What the player calls `H5PIntegration`. */
  settings: object;
  /** Addresses of the player's own files. */
  styles: string[];
  scripts: string[];
  /** Address of the folder with `params.js` and `embed.js`. */
  integration: string;
}

const escape = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;');

/**
 * The page that plays a content. The order counts: settings, what the address says about them, `embed.js`, the player.
 */
export function contentPage({ id, title, settings, styles, scripts, integration }: ContentPage): string {
  const script = (url: string): string => `<script src="${escape(url)}"></script>`;
  return `<!doctype html><html><head>
<title>${escape(title)}</title>
<meta http-equiv="content-type" content="text/html; charset=utf-8">
${styles.map((url) => `<link rel="stylesheet" href="${escape(url)}">`).join('\n')}
<script>H5PIntegration = ${JSON.stringify(settings).replaceAll('/', '\\/').replaceAll('<', '\\u003c')};</script>
${script(`${integration}/params.js`)}
</head><body style="margin: 0">
${[`${integration}/embed.js`, ...scripts].map(script).join('\n')}
<div class="h5p-iframe-wrapper"><iframe id="h5p-iframe-${id}" class="h5p-iframe" data-content-id="${id}" style="height:1px; min-width: 100%" src="about:blank"></iframe></div>
</body></html>`;
}
