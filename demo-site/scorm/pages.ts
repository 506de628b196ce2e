/** Code that the pages of the packages share. */

const STYLE = `:root { color-scheme: light dark }
body { max-width: 40rem; margin: 0 auto; padding: 1rem; font: 1.1rem/1.5 system-ui }
button { display: block; width: 100%; min-height: 2.75rem; margin: .5rem 0; border: 1px solid; border-radius: .5rem; font: inherit; background: none; color: inherit }
button[aria-pressed=true] { border-width: 3px; font-weight: 600 }
img { max-width: 100%; background: white }`;

/** Finds the SCORM interface in the surrounding windows, and ends the session when the page is left. */
const TALK = `const find = (around) => around.API || (around.parent === around ? undefined : find(around.parent));
const api = find(window), started = Date.now();
const get = (name) => api.LMSGetValue(name);
const set = (name, value) => {
  if (api.LMSSetValue(name, value) !== 'true') throw new Error(name + ': ' + api.LMSGetErrorString(api.LMSGetLastError()));
};
const two = (number) => String(number).padStart(2, '0');
let isOver = false;
function finish(exit) {
  if (isOver) return;
  isOver = true;
  const seconds = Math.round((Date.now() - started) / 1000);
  set('cmi.core.session_time', '00:' + two(Math.floor(seconds / 60) % 60) + ':' + two(seconds % 60));
  set('cmi.core.exit', exit);
  api.LMSFinish('');
}
api.LMSInitialize('');
addEventListener('unload', () => finish('suspend'));`;

/**
 * The shared script has to load first, as it starts the session and defines the api, get, set and
 * finish that the page's own script uses. That script follows the body so that it finds its
 * elements. The shared paths are relative, so pages belong at the top level of a package.
 */
export const page = (
  title: string,
  body: string,
  script: string,
): string => `<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>${title}</title><link rel="stylesheet" href="shared/style.css">
<script src="shared/talk.js"></script><h1>${title}</h1>${body}<script>${script}</script></html>`;

/**
 * The keys have to match the paths in page(). Since finish() works only once, a page that has
 * called finish('') isn't marked as suspended when it is left. A session of 125 seconds is stored
 * as '00:02:05'.
 */
export const SHARED = { 'shared/style.css': STYLE, 'shared/talk.js': TALK };
