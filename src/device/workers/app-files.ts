import { OUTDATED_CHANNEL } from '@/device/outdated-channel';
import {
  type Check,
  compareDigests,
  compareFolders,
  EDITABLE,
  fetchAll,
  isVersion,
  isWhole,
  load,
  NAMES,
  readFiles,
  withoutVary,
} from './app-version';
import { freeSpace } from './free-space';
import { BUNDLE, isIntactBundle } from './intact';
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
export const CACHE = 'app';
export const START_PAGE = '/';
export const SETTINGS = '/assets/settings.js';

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

/**
 * Matches addresses that lead to a file although its name is written in another way: servers read "%61" as "a", and "//"
 * as "/". With an endless number of them, pictures in a text could fill the device with copies of one file.
 */
const DETOUR = /\/\/|%(?!20|[89A-F][\dA-F])/;

/**
 * Free space that the first installation needs, in bytes. The app takes less than half of it. The rest is for what sites
 * answer and for what people write, without which it would be of no use offline.
 */
const ROOM = 100_000_000;

/** A version that is being stored. */
interface Version {
  html: string;
  /** The files that its start page names. It doesn't work without them. */
  named: Set<string>;
  isIntact: Check;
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
      (!DETOUR.test(pathname) &&
        ((/^\/[^/]+$/.test(pathname) && BUNDLE.test(pathname)) || /^\/(?:assets|svg)\/|\.wasm$/.test(pathname))))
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
  const isIntact = compareDigests(cache, (await startPage?.clone().text()) ?? '');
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
  const version: Version = { html, named, isIntact: compareDigests(cache, html) };
  if (htmlBefore === html) return keepLoaded(cache, loaded, version);
  if (!htmlBefore && (await freeSpace()) < ROOM) throw new Error('There is too little room for the app');

  // left over from an update that was interrupted
  await caches.delete(NEXT);
  isStored = !!htmlBefore;
  await (htmlBefore ? update(cache, loaded, version, htmlBefore) : install(cache, loaded, version));
  // Not the answer itself: if the server has led to another address, browsers would refuse to open it.
  await cache.put(START_PAGE, withoutVary(new Response(html, { headers: startPage.headers })));
  await caches.delete(NEXT);
  const keys = (await cache.keys()).map(({ url }) => url);
  await cache.put(OUTDATED, new Response(JSON.stringify(keys.filter((url) => BUNDLE.test(url) && !named.has(url)))));
}

/** Brings the first version to a device. Goes on where an earlier try was interrupted. */
async function install(cache: Cache, loaded: string[], version: Version): Promise<void> {
  // left over from another version that was interrupted, and the server may lack some of them by now
  for (const { url } of await cache.keys()) if (isUnnamed(url)) await cache.delete(url);
  const unpacked = new Set((await unpack(cache, readFiles(version.html).packs ?? {})).map(toUrl));
  for (const url of listFiles(version, loaded)) {
    if (unpacked.has(url)) continue;
    const kept = await cache.match(url);
    if (!kept || !isWhole(url, kept) || !(await isIntactBundle(url, kept))) await bring(url, cache, version);
  }
}

/** Brings what has changed since the previous version, which stays as it is until all of the new one is there. */
async function update(cache: Cache, loaded: string[], version: Version, htmlBefore: string): Promise<void> {
  const next = await caches.open(NEXT);
  const old = (await cache.keys()).map(({ url }) => url);
  const hasChanged = compareFolders(version.html, htmlBefore);
  /** What the device has from the version before, and what the server doesn't have for this one yet. */
  const outdated: string[] = [];
  for (const url of listFiles(version, [...loaded, ...old])) {
    const kept = await cache.match(url);
    if (kept && isWhole(url, kept) && !hasChanged(url) && (await version.isIntact(url, kept))) continue;
    const isThere = await bring(url, BUNDLE.test(url) ? cache : next, version);
    if (!isThere && kept && !(await version.isIntact(url, kept))) outdated.push(url);
  }
  for (const request of await next.keys()) await cache.put(request, (await next.match(request))!);
  // this version may not work with them, and `keepLoaded` only brings what is missing
  for (const url of outdated) await cache.delete(url);
}

/** The files that a device needs of a version. */
function listFiles({ named }: Version, used: string[]): Set<string> {
  const files = new Set([...named, ...[...used, ...KESTRO_FILES.map(toUrl)].filter(isUnnamed)]);
  // They come last, as starts use them from then on (see `routeStart`), even if the rest of the first version never comes.
  const settings = toUrl(SETTINGS);
  files.delete(settings);
  return files.add(settings);
}

/** Loads a file and stores it. Answers whether the server has it for this version. */
async function bring(url: string, cache: Cache, { named, isIntact }: Version): Promise<boolean> {
  const file = await load(url, isIntact);
  if (isWhole(url, file) && (await isIntact(url, file))) {
    await cache.put(url, file);
    return true;
  }
  // While a server is being updated, files may be missing or half-copied, or it may send an error page instead. Other
  // files may be missing for good, if only an older version had them.
  if (named.has(url) || file.status >= 500) throw new Error(`The next version isn't complete: ${url}`);
  return false;
}

/** The address under which a file is stored. Parameters don't change the files of the app, see `DETOUR`. */
function withoutParameters(url: string): string {
  return url.replace(/\?.*$/s, '');
}

/** Whether an address is that of a file of the app whose name stays the same in all versions. */
function isUnnamed(url: string): boolean {
  return !BUNDLE.test(url) && isForApp(new Request(url));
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
async function keepLoaded(cache: Cache, loaded: string[], { isIntact }: Version): Promise<void> {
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
