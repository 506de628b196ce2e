import { OUTDATED_CHANNEL } from '@/device/outdated-channel';

/** Pictures, icons and other files that may be needed without a line before they were ever loaded. */
declare const KESTRO_FILES: string[];

/** Cache of one version of the app. The start page is stored last: where there is one, everything that it needs is there, too. */
const CACHE = 'app';
const START_PAGE = '/';

/** What a school may change on the server at any time, and not only with a new version: its settings and the texts. */
const SETTINGS = '/assets/settings.js';
const EDITABLE = /^\/assets\/(?:settings\.js|lang\/[\w-]+\.json)$/;

/** Names what only the version before needs. A page of it may still run, and load its parts: they go after the next start. */
const OUTDATED = '/outdated';

/** Files whose names stay the same wait here until all of a version has come: the version before can't use all of them. */
const NEXT = 'app-next';

/** The bundles carry a digest of their content in their names. The start page names them all, and the database engine. */
const BUNDLE = /-[A-Z\d]{8}\.(?:js|css)$/;
const NAMES = /[\w-]+-[A-Z\d]{8}\.(?:js|css)|[\w-]+\.wasm/g;

/** Where the start page tells of the files whose names stay the same: it has a digest for each folder. */
const FILES = /<script type="application\/json" id="files">(.*?)<\/script>/;
const FOLDER_LEVELS = 3;

/** Whether a request is one for the app itself, as it is built. */
export function isForApp({ method, mode, headers, url }: Request): boolean {
  const { origin, pathname } = new URL(url);
  return origin === location.origin && method === 'GET' && !headers.has('Range')
    && (mode === 'navigate' || BUNDLE.test(pathname) || /^\/(?:assets|svg)\/|\.wasm$/.test(pathname));
}

/** Answers with what the device has of the app. `keepApp` brings the next version, for the next start. */
export async function answerForApp(request: Request): Promise<Response> {
  const cache = await caches.open(CACHE);
  const isPage = request.mode === 'navigate';
  const kept = await cache.match(isPage ? START_PAGE : request);
  if (kept && (isPage || isWhole(request.url, kept))) return kept;

  const response = await fetch(request);
  const isMissing = !isPage && !isWhole(request.url, response);
  if (isMissing && BUNDLE.test(request.url) && response.status < 500) tellOutdated(); // else the server is in trouble, and may have it later
  // files that belong to no version, as those of a development server, would never be replaced
  if (!isPage && !isMissing && await cache.match(START_PAGE)) {
    cache.put(request, response.clone()).catch(() => undefined); // the device may be full
  }
  return response;
}

/**
 * Brings the whole app to the device, one file after the other: the user's own files want the line as well. Of a new
 * version, only what has changed is loaded.
 *
 * @param loaded What a running app has loaded so far.
 */
export async function keepApp(loaded: string[]): Promise<void> {
  const cache = await caches.open(CACHE);
  await deleteOutdated(cache, loaded);
  const startPage = await fetch(START_PAGE, { cache: 'no-store' });
  const html = await startPage.clone().text();
  const named = new Set((html.match(NAMES) ?? []).map(toUrl));
  if (!named.size) return; // not built
  const htmlBefore = await (await cache.match(START_PAGE))?.text();
  if (htmlBefore === html) return keepLoaded(cache, loaded);

  await caches.delete(NEXT); // of an update that was broken off
  const next = await caches.open(NEXT);
  const old = (await cache.keys()).map(({ url }) => url);
  const others = [...loaded, ...old, ...[SETTINGS, ...KESTRO_FILES].map(toUrl)].filter(isUnnamed);
  const hasChanged = compareFolders(html, htmlBefore);
  for (const url of new Set([...named, ...others])) {
    const kept = await cache.match(url);
    if (kept && isWhole(url, kept) && !hasChanged(url)) continue;
    const file = await load(url);
    if (isWhole(url, file)) await (BUNDLE.test(url) ? cache : next).put(url, file);
    // a server that is being updated lacks some, or answers with a page; of the others, an older version had more
    else if (named.has(url) || file.status >= 500) throw new Error(`The next version isn't complete: ${url}`);
  }
  for (const request of await next.keys()) await cache.put(request, (await next.match(request))!);
  await cache.put(START_PAGE, startPage);
  await caches.delete(NEXT);
  await cache.put(OUTDATED, new Response(JSON.stringify(old.filter((url) => BUNDLE.test(url) && !named.has(url)))));
}

/** Whether this is a file of the app whose name stays the same. */
function isUnnamed(url: string): boolean {
  return !BUNDLE.test(url) && isForApp(new Request(url));
}

/** Asks the server whether a file is still the same, unless its name says so. */
function load(url: string): Promise<Response> {
  return fetch(url, { cache: BUNDLE.test(url) ? 'default' : 'no-cache' });
}

/** Many servers answer with a page for people where a file is missing. */
function isWhole(url: string, { ok, headers }: Response): boolean {
  return ok && (/\.html?$/.test(url) || !headers.get('Content-Type')?.includes('html'));
}

/** Tells which files aren't those of the version before, though their names are the same. */
function compareFolders(html: string, htmlBefore = ''): (url: string) => boolean {
  const [now, before] = [html, htmlBefore].map(readFolders);
  return (url) => {
    if (BUNDLE.test(url)) return false;
    const { pathname } = new URL(url);
    const folder = pathname.split('/').slice(1, -1).slice(0, FOLDER_LEVELS).join('/') || pathname.slice(1);
    return EDITABLE.test(pathname) || !now![folder] || now![folder] !== before![folder];
  };
}

function readFolders(page: string): Record<string, string> {
  const [, files] = FILES.exec(page) ?? [];
  return files ? (JSON.parse(files) as { folders: Record<string, string> }).folders : {};
}

function tellOutdated(): void {
  const channel = new BroadcastChannel(OUTDATED_CHANNEL);
  channel.postMessage(undefined);
  channel.close();
}

async function deleteOutdated(cache: Cache, loaded: string[]): Promise<void> {
  const list = await cache.match(OUTDATED);
  const urls = await list?.json() as string[] | undefined;
  if (!urls || urls.some((url) => loaded.includes(url))) return; // the page that runs is one of that version
  await Promise.all([OUTDATED, ...urls].map((url) => cache.delete(url)));
}

/** What was loaded while the app came to the device is missing there, such as the texts of a language that was just chosen. */
async function keepLoaded(cache: Cache, loaded: string[]): Promise<void> {
  for (const url of new Set([toUrl(SETTINGS), ...loaded.filter(isUnnamed)])) {
    if (!EDITABLE.test(new URL(url).pathname) && await cache.match(url)) continue;
    const file = await load(url);
    if (isWhole(url, file)) await cache.put(url, file);
  }
}

function toUrl(path: string): string {
  return new URL(path, location.origin).href;
}
