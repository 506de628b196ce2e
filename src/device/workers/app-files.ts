import { OUTDATED_CHANNEL } from '@/device/outdated-channel';

/** Pictures, icons and other files that may be needed without a line before they were ever loaded. */
declare const KESTRO_FILES: string[];

/** Cache of one version of the app. The start page is stored last: where there is one, everything that it needs is there, too. */
const CACHE = 'app';
const START_PAGE = '/';

/** Names what only the version before needs. A page of it may still run, and load its parts: they go after the next start. */
const OUTDATED = '/outdated';

/** Files whose names stay the same wait here until all of a version has come: the version before can't use all of them. */
const NEXT = 'app-next';

/** The bundles carry a digest of their content in their names. Each tells the names of those that it loads. */
const BUNDLE = /-[A-Z\d]{8}\.(?:js|css)$/;
const NAMES = /[\w-]+-[A-Z\d]{8}\.(?:js|css)|[\w-]+\.wasm/g;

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
  if (kept && (isPage || !BUNDLE.test(request.url) || isBundle(kept))) return kept;

  const response = await fetch(request);
  const isMissing = BUNDLE.test(request.url) && !isBundle(response);
  if (isMissing && response.status < 500) tellOutdated(); // else the server is in trouble, and may have it later
  // files that belong to no version, as those of a development server, would never be replaced
  if (!isPage && response.ok && !isMissing && await cache.match(START_PAGE)) {
    cache.put(request, response.clone()).catch(() => undefined); // the device may be full
  }
  return response;
}

/**
 * Brings the whole app to the device, one file after the other: the user's own files want the line as well.
 *
 * @param loaded What a running app has loaded so far.
 */
export async function keepApp(loaded: string[]): Promise<void> {
  const cache = await caches.open(CACHE);
  await deleteOutdated(cache, loaded);
  const startPage = await fetch(START_PAGE, { cache: 'no-store' });
  const html = await startPage.clone().text();
  const toUrls = (text: string): string[] => (text.match(NAMES) ?? []).map(toUrl);
  if (!toUrls(html).length) return; // not built
  if (await (await cache.match(START_PAGE))?.text() === html) return keepLoaded(cache, loaded);

  const old = (await cache.keys()).map(({ url }) => url);
  const assets = [...loaded, ...old, ...KESTRO_FILES.map(toUrl)].filter((url) => !BUNDLE.test(url));
  const next = await caches.open(NEXT);
  const urls = new Set([...toUrls(html), ...assets.filter((url) => isForApp(new Request(url)))]);
  for (const url of urls) { // grows on the way
    const stored = BUNDLE.test(url) ? await cache.match(url) : undefined;
    const kept = stored && isBundle(stored) ? stored : undefined; // an earlier version of this worker kept error pages as well
    const file = kept ?? await fetch(url);
    // a server that is being updated lacks some, or answers with a page
    if (BUNDLE.test(url) && !isBundle(file)) throw new Error(`The next version isn't complete: ${url}`);
    if (!file.ok) continue; // what looks like a name need not be one
    if (!kept) await (BUNDLE.test(url) ? cache : next).put(url, file.clone());
    if (BUNDLE.test(url)) toUrls(await file.text()).forEach((name) => urls.add(name));
  }
  for (const request of await next.keys()) await cache.put(request, (await next.match(request))!);
  await cache.put(START_PAGE, startPage);
  await caches.delete(NEXT);
  await cache.put(OUTDATED, new Response(JSON.stringify(old.filter((url) => BUNDLE.test(url) && !urls.has(url)))));
}

const isBundle = ({ ok, headers }: Response): boolean => ok && !headers.get('Content-Type')?.includes('html');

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
  for (const url of loaded.filter((name) => !BUNDLE.test(name) && isForApp(new Request(name)))) {
    if (await cache.match(url)) continue;
    const file = await fetch(url);
    if (file.ok) await cache.put(url, file);
  }
}

function toUrl(path: string): string {
  return new URL(path, location.origin).href;
}
