import { OUTDATED_CHANNEL } from '@/device/outdated-channel';
import { BUNDLE, digest, isIntactBundle } from './intact';
import { unpack } from './packs';

/**
 * Pictures, icons and other files that have to be stored even if the app has never used them, as it may need them
 * without a connection.
 */
declare const KESTRO_FILES: string[];

/**
 * Name of the cache with the files of the app. The start page is stored last, so if it is there, all files that it
 * needs are there as well.
 */
const CACHE = 'app';
const START_PAGE = '/';

/** Files that a school can change on its server at any time, without a new version of the app: settings and texts. */
const SETTINGS = '/assets/settings.js';
const EDITABLE = /^\/assets\/(?:settings\.js|lang\/[\w-]+\.json)$/;

/**
 * Lists files that only the previous version needs. A page with that version may still be open, so they are deleted at
 * the next start.
 */
const OUTDATED = '/outdated';

/**
 * Name of a second cache, for files whose names stay the same in all versions. They wait there until the new version is
 * complete, as the previous one may not work with them.
 */
const NEXT = 'app-next';

/** The start page contains the names of all scripts and styles, and that of the database engine. */
const NAMES = /[\w-]+-[A-Z\d]{8}\.(?:js|css)|[\w-]+\.wasm/g;

/**
 * The start page contains hashes for the other files, whose names stay the same. There is one hash for each folder. It
 * also names a list with the hash of each file, and packs of files for new devices.
 */
const FILES = /<script type="application\/json" id="files">(.*?)<\/script>/;
const FOLDER_LEVELS = 3;
const DIGESTS = /\/digests\.\w+\.json$/;

/** What the start page says about the files. */
interface Files {
  folders?: Record<string, string>;
  digests?: string;
  packs?: Record<string, string>;
}

/** Whether the whole app is known to be stored. */
let isStored = false;

/** Whether a request is for a file of the app itself. */
export function isForApp({ method, mode, headers, url }: Request): boolean {
  const { origin, pathname } = new URL(url);
  return (
    origin === location.origin &&
    method === 'GET' &&
    !headers.has('Range') &&
    // a development server has packages with such names, too, in a folder, and without a hash of their content
    (mode === 'navigate' ||
      (/^\/[^/]+$/.test(pathname) && BUNDLE.test(pathname)) ||
      /^\/(?:assets|svg)\/|\.wasm$/.test(pathname))
  );
}

/**
 * Answers a request for a file of the app, from the device if possible. `keepApp` updates these files for the next
 * start.
 */
export async function answerForApp(request: Request): Promise<Response> {
  const cache = await caches.open(CACHE);
  const isPage = request.mode === 'navigate';
  const key = isPage ? START_PAGE : withoutParameters(request.url);
  const kept = await cache.match(key);
  if (isPage) isStored = !!kept;
  if (kept && (isPage || (isWhole(request.url, kept) && (await isCurrent(cache, key))))) return kept;

  const startPage = isPage ? undefined : await cache.match(START_PAGE);
  const isIntact = compareDigests((await startPage?.clone().text()) ?? '');
  let response: Response;
  try {
    response = isPage ? await fetch(request) : await fetchAll(request, isIntact);
  } catch (error) {
    // the connection was lost during the first installation, and the file is most likely that of this version
    if (kept && isWhole(request.url, kept)) return kept;
    throw error;
  }
  const isMissing = !isPage && !(isWhole(request.url, response) && (await isIntact(request.url, response)));
  if (isMissing && BUNDLE.test(request.url) && (await isVersion(startPage ?? (await fetch(START_PAGE))))) {
    // with an error of 500 or above, the server has a problem and may have the file later
    if (response.status < 500) tellOutdated();
    // The browser would remember a half-copied script, and take it again after a reload, without asking for it.
    return Response.error();
  }
  // Only stored if the start page is stored as well. Otherwise, the file belongs to no version and would never be
  // updated, for example on a development server.
  if (startPage && !isMissing) {
    // fails if the device is full, and then the app needs the connection again next time
    cache.put(key, response.clone()).catch(() => undefined);
  }
  return response;
}

/**
 * Whether a stored file belongs to the version that the device uses. If the app was never stored as a whole, the server
 * may have a newer version by now than the one that was interrupted, and only the names of scripts tell them apart.
 */
async function isCurrent(cache: Cache, url: string): Promise<boolean> {
  return BUNDLE.test(url) || (isStored ||= !!(await cache.match(START_PAGE)));
}

/**
 * Stores the whole app on the device. Loads one file after the other, so that the user's own downloads are not slowed
 * down. For a new version, only loads the files that have changed.
 *
 * @param loadedUrls Addresses that a running app has loaded so far.
 */
export async function keepApp(loadedUrls: string[]): Promise<void> {
  const loaded = loadedUrls.map(withoutParameters);
  const cache = await caches.open(CACHE);
  await deleteOutdated(cache, loaded);
  const startPage = await fetch(START_PAGE, { cache: 'no-store' });
  const html = await startPage.text();
  const named = new Set((html.match(NAMES) ?? []).map(toUrl));
  // a development server, whose files have no such names
  if (!named.size) return;
  // its file is just being copied to the server, or the connection was cut
  if (!html.includes('</html>')) throw new Error("The start page of the next version isn't complete");
  const htmlBefore = await (await cache.match(START_PAGE))?.text();
  if (htmlBefore === html) return keepLoaded(cache, loaded, compareDigests(html));

  // left over from an update that was interrupted
  await caches.delete(NEXT);
  isStored = !!htmlBefore;
  // on a new device, no previous version needs its files until the next one is complete
  const next = htmlBefore ? await caches.open(NEXT) : cache;
  const unpacked = new Set(htmlBefore ? [] : await unpackFirst(cache, html));
  const keys = (await cache.keys()).map(({ url }) => url);
  const old = keys.map(withoutParameters);
  const others = [...loaded, ...old, ...[SETTINGS, ...KESTRO_FILES].map(toUrl)].filter(isUnnamed);
  const hasChanged = compareFolders(html, htmlBefore);
  const isIntact = compareDigests(html);
  /** What the device has from the version before, and what the server doesn't have for this one yet. */
  const outdated: string[] = [];
  for (const url of new Set([...named, ...others])) {
    if (unpacked.has(url)) continue;
    const kept = await cache.match(url);
    if (kept && isWhole(url, kept) && !hasChanged(url) && (await isIntactBundle(url, kept))) continue;
    const file = await load(url, isIntact);
    if (isWhole(url, file) && (await isIntact(url, file))) await (BUNDLE.test(url) ? cache : next).put(url, file);
    // While a server is being updated, files may be missing or half-copied, or it may send an error page instead. Other
    // files may be missing for good, if only an older version had them.
    else if (named.has(url) || file.status >= 500) throw new Error(`The next version isn't complete: ${url}`);
    else if (kept && !(await isIntact(url, kept))) outdated.push(url);
  }
  if (htmlBefore) for (const request of await next.keys()) await cache.put(request, (await next.match(request))!);
  // this version may not work with them, and `keepLoaded` only brings what is missing
  for (const url of outdated) await cache.delete(url);
  // Not the answer itself: if the server has led to another address, browsers would refuse to open it.
  await cache.put(START_PAGE, new Response(html, { headers: startPage.headers }));
  await caches.delete(NEXT);
  // earlier versions stored a copy for each address with other parameters
  await Promise.all(keys.filter((url) => url.includes('?')).map((url) => cache.delete(url)));
  await cache.put(OUTDATED, new Response(JSON.stringify(old.filter((url) => BUNDLE.test(url) && !named.has(url)))));
}

/** Stores what packs have of the first version on a device, and answers the addresses of these files. */
async function unpackFirst(cache: Cache, html: string): Promise<string[]> {
  // left over from another version that was interrupted, and the server may lack some of them by now
  for (const { url } of await cache.keys()) if (isUnnamed(url)) await cache.delete(url);
  return (await unpack(cache, readFiles(html).packs ?? {})).map(toUrl);
}

/**
 * The address under which a file is stored. Parameters don't change the files of the app. With an endless number of
 * them, pictures in a text could fill the device with copies of one file.
 */
function withoutParameters(url: string): string {
  return url.replace(/\?.*$/s, '');
}

/** Whether an address is that of a file of the app whose name stays the same in all versions. */
function isUnnamed(url: string): boolean {
  return !BUNDLE.test(url) && isForApp(new Request(url));
}

/** Says whether a file has the content that it should have. */
type Check = (url: string, file: Response) => Promise<boolean>;

/** Loads a file. If its name can stay the same while the content changes, asks the server for the current content. */
function load(url: string, isIntact: Check): Promise<Response> {
  return fetchAll(new Request(url, { cache: BUNDLE.test(url) ? 'default' : 'no-cache' }), isIntact);
}

/** Browsers keep a script for a year, even if the server had only a part of it. Then this asks the server again. */
async function fetchAll(request: Request, isIntact: Check): Promise<Response> {
  const file = await fetch(request);
  if (!isWhole(request.url, file) || (await isIntact(request.url, file))) return file;
  return fetch(request.url, { cache: 'reload' });
}

/** Whether the answer is the file itself. When a file is missing, many servers send a page instead. */
function isWhole(url: string, { ok, headers }: Response): boolean {
  return ok && (/\.html?$/.test(url) || !headers.get('Content-Type')?.includes('html'));
}

/** With a mistake in the texts of its language, the app would have none. Those from before are better. */
async function isReadable(url: string, file: Response): Promise<boolean> {
  if (!url.endsWith('.json')) return true;
  try {
    await file.clone().json();
    return true;
  } catch {
    return false;
  }
}

/**
 * Answers a function that says whether a file may have changed since the previous version, although its name is the
 * same.
 */
function compareFolders(html: string, htmlBefore = ''): (url: string) => boolean {
  const [now, before] = [html, htmlBefore].map(readFolders);
  return (url) => {
    if (BUNDLE.test(url)) return false;
    const { pathname } = new URL(url);
    const folder = pathname.split('/').slice(1, -1).slice(0, FOLDER_LEVELS).join('/') || pathname.slice(1);
    return EDITABLE.test(pathname) || !now![folder] || now![folder] !== before![folder];
  };
}

/**
 * Whether a start page belongs to a version of the app, as far as it has come. Only there, the names of scripts come from
 * their content.
 */
async function isVersion(startPage: Response): Promise<boolean> {
  const html = await startPage.clone().text();
  return !html.includes('</html>') || FILES.test(html);
}

function readFolders(page: string): Record<string, string> {
  return readFiles(page).folders ?? {};
}

function readFiles(page: string): Files {
  const [, files] = FILES.exec(page) ?? [];
  return files ? (JSON.parse(files) as Files) : {};
}

/** Answers a function that says whether a file is the one of this version, and all of it. */
function compareDigests(html: string): Check {
  let digests: Promise<Record<string, string>> | undefined;
  return async (url, file) => {
    const { pathname } = new URL(url);
    if (EDITABLE.test(pathname)) return isReadable(url, file);
    if (BUNDLE.test(pathname)) return isIntactBundle(url, file);
    const expected = (await (digests ??= loadDigests(html)))[pathname.slice(1)];
    return !expected || (await digest(file)) === expected;
  };
}

/** The hashes of the files by their paths. Empty if the server lacks the list: then all files count as intact. */
async function loadDigests(html: string): Promise<Record<string, string>> {
  const { digests } = readFiles(html);
  if (!digests) return {};
  const cache = await caches.open(CACHE);
  const list = (await cache.match(`/${digests}`)) ?? (await fetch(`/${digests}`).catch(() => undefined));
  if (!list?.ok || !digests.includes(await digest(list))) return {};
  for (const { url } of await cache.keys()) if (DIGESTS.test(url) && !url.endsWith(digests)) await cache.delete(url);
  // fails if the device is full, and then the list is loaded again next time
  await cache.put(`/${digests}`, list.clone()).catch(() => undefined);
  return (await list.json()) as Record<string, string>;
}

function tellOutdated(): void {
  const channel = new BroadcastChannel(OUTDATED_CHANNEL);
  channel.postMessage(undefined);
  channel.close();
}

async function deleteOutdated(cache: Cache, loaded: string[]): Promise<void> {
  const list = await cache.match(OUTDATED);
  const urls = (await list?.json()) as string[] | undefined;
  if (!urls || urls.some((url) => loaded.includes(url))) return; // the running page still uses the previous version
  await Promise.all([OUTDATED, ...urls].map((url) => cache.delete(url)));
}

/**
 * Stores files that are not stored yet: those that the running app has loaded, for example the texts of a language that
 * the user has just chosen, and those that the server had only in part.
 */
async function keepLoaded(cache: Cache, loaded: string[], isIntact: Check): Promise<void> {
  const kept = new Set((await cache.keys()).map(({ url }) => url));
  for (const url of new Set([SETTINGS, ...KESTRO_FILES].map(toUrl).concat(loaded.filter(isUnnamed)))) {
    if (!EDITABLE.test(new URL(url).pathname) && kept.has(url)) continue;
    const file = await load(url, isIntact);
    if (isWhole(url, file) && (await isIntact(url, file))) await cache.put(url, file);
  }
}

function toUrl(path: string): string {
  return new URL(path, location.origin).href;
}
