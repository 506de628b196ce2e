/** The global object that the script below gives to a page. */
export const PAGE_REPORT = 'kestroApp';

/**
 * The start of a call that sends a text to the app, for scripts that the app runs in a page:
 * `${POST_TO_APP}(JSON.stringify({ done: true }))`.
 */
export const POST_TO_APP = `${PAGE_REPORT}.postMessage`;

/** The parameter with which a page in a browser of its own hands an address over to the app. */
export const OPEN_URL_PARAMETER = 'openurl';

/** What a page tells the app. Every message carries `kestro`, so that nobody takes it for something else. */
export type PageReport =
  /** The page begins to load, or wants to go to an address that only the app can open. */
  | { kestro: 'start'; url: string }
  | { kestro: 'stop'; url: string }
  /** The page is being left, and nobody there answers any more. */
  | { kestro: 'leave' }
  | { kestro: 'message'; text: string }
  | { kestro: 'result'; id: number; value?: unknown; error?: string };

/** What the app asks a page. */
export interface PageCall {
  kestro: 'execute';
  id: number;
  code: string;
}

/**
 * The script that each page of a site carries, first in its head: `<script>${pageReportScript(['https://app.example'])}</script>`.
 * It talks to the app at these origins and to nobody else, and gives the page two functions:
 * - `kestroApp.open(url)` goes to an address of the app's own scheme, in the app and in any browser;
 * - `kestroApp.postMessage(text)` sends a text to the app that shows the page.
 *
 * The app shows pages in a frame, where browsers keep only cookies with "SameSite=None; Secure; Partitioned".
 */
export function pageReportScript(appOrigins: string[]): string {
  return `(${SCRIPT})(${JSON.stringify([appOrigins, PAGE_REPORT, OPEN_URL_PARAMETER]).replace(/</g, '\\u003c')});`;
}

// A text and no function, as builders put helpers into functions that a page lacks.
const SCRIPT = `function ([origins, name, parameter]) {
  const ancestors = location.ancestorOrigins;
  const app = window.parent === window ? undefined : origins.find((origin) => !ancestors || ancestors[0] === origin);
  const tell = (kestro, content) => app && window.parent.postMessage({ kestro, ...content }, app);

  const open = (url) => {
    if (app) tell('start', { url });
    else if (origins[0]) location.href = origins[0] + '/?' + parameter + '=' + encodeURIComponent(url);
    else location.href = url;
  };
  window[name] = { open, postMessage: (text) => tell('message', { text: String(text) }) };
  if (!app) return;

  const execute = (code) => {
    try {
      const value = (0, eval)(code);
      return { value: value === undefined ? null : JSON.parse(JSON.stringify(value)) };
    } catch (error) {
      return { error: String(error) };
    }
  };
  addEventListener('message', ({ source, origin, data }) => {
    if (source !== window.parent || origin !== app || !data || data.kestro !== 'execute') return;
    tell('result', { id: data.id, ...execute(data.code) });
  });

  addEventListener('click', (event) => {
    const link = event.target instanceof Element && event.target.closest('a[href]');
    if (!link || event.defaultPrevented) return;
    if (!/^(https?|javascript|data|blob|about):/i.test(link.href)) {
      event.preventDefault();
      open(link.href);
    } else if (/^_(top|parent)$/.test(link.target)) {
      link.target = '_self'; // the whole window is the app's
    }
  });

  tell('start', { url: location.href });
  addEventListener('load', () => tell('stop', { url: location.href }));
  addEventListener('pagehide', () => tell('leave'));
  addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return; // otherwise the page has just told
    tell('start', { url: location.href });
    tell('stop', { url: location.href });
  });
}`;
