/** Name of the global object that the script below creates in a page. */
const PAGE_REPORT = 'kestroApp';

/**
 * Beginning of a call that sends a text to the app. Used in scripts that the app runs in a page:
 * `${POST_TO_APP}(JSON.stringify({ done: true }))`.
 */
export const POST_TO_APP = `${PAGE_REPORT}.postMessage`;

/** Parameter with which a page in another browser tab opens an address in the app. */
export const OPEN_URL_PARAMETER = 'openurl';

/**
 * Messages from a page to the app. All of them have the member `kestro`, which distinguishes them from other messages.
 */
export type PageReport =
  /** The page begins to load, or wants to open an address that only the app can open. */
  | { kestro: 'start'; url: string }
  | { kestro: 'stop'; url: string }
  /** The user is leaving the page, so it won't answer any more. */
  | { kestro: 'leave' }
  | { kestro: 'message'; text: string }
  | { kestro: 'result'; id: number; value?: unknown; error?: string };

/** A message from the app to a page, which calls one of its functions. */
export interface PageCall {
  kestro: 'execute';
  id: number;
  code: string;
}

/**
 * The script that each page of a site carries, first in its head:
 * `<script>${pageReportScript(['https://app.example'])}</script>`.
 * It talks to the app at these origins and to nobody else, and gives the page two functions:
 * - `kestroApp.open(url)` goes to an address of the app's own scheme, in the app and in any browser;
 * - `kestroApp.postMessage(text)` sends a text to the app that shows the page.
 *
 * The app shows pages in a frame, where browsers keep only cookies with "SameSite=None; Secure; Partitioned".
 */
export function pageReportScript(appOrigins: string[]): string {
  return `(${SCRIPT})(${JSON.stringify([appOrigins, PAGE_REPORT, OPEN_URL_PARAMETER]).replace(/</g, '\\u003c')});`;
}

// Written as text instead of a function, as build tools may insert calls of helper functions that don't exist in the
// page.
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
      link.target = '_self'; // otherwise the link would replace the app
    }
  });

  tell('start', { url: location.href });
  addEventListener('load', () => tell('stop', { url: location.href }));
  addEventListener('pagehide', () => tell('leave'));
  addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return; // the page has just loaded, and has sent these messages already
    tell('start', { url: location.href });
    tell('stop', { url: location.href });
  });
}`;
