import { BUNDLE, digest, isIntactBundle } from './intact';

/** Files that a school can change on its server at any time, without a new version of the app: settings and texts. */
export const EDITABLE = /^\/assets\/(?:settings\.js|lang\/[\w-]+\.json)$/;

/** The start page contains the names of all scripts and styles, and that of the database engine. */
export const NAMES = /[\w-]+-[A-Z\d]{8}\.(?:js|css)|[\w-]+\.wasm/g;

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

/** Says whether a file has the content that it should have. */
export type Check = (url: string, file: Response) => Promise<boolean>;

/** Loads a file. If its name can stay the same while the content changes, asks the server for the current content. */
export async function load(url: string, isIntact: Check): Promise<Response> {
  return withoutVary(await fetchAll(new Request(url, { cache: BUNDLE.test(url) ? 'default' : 'no-cache' }), isIntact));
}

/**
 * Some servers say that their files depend on the browser. The routes of the start would never find such a file in the
 * cache. Others are left as they are, as browsers don't keep the compiled code of a copy.
 */
export function withoutVary(file: Response): Response {
  if (!file.headers.get('Vary')?.replace(/accept-encoding|origin|[\s,]/gi, '')) return file;
  const headers = new Headers(file.headers);
  headers.delete('Vary');
  return new Response(file.body, { status: file.status, headers });
}

/** Browsers keep a script for a year, even if the server had only a part of it. Then this asks the server again. */
export async function fetchAll(request: Request, isIntact: Check): Promise<Response> {
  const file = await fetch(request);
  if (!isWhole(request.url, file) || (await isIntact(request.url, file))) return file;
  return fetch(request.url, { cache: 'reload' });
}

/** Whether the answer is the file itself. When a file is missing, many servers send a page instead. */
export function isWhole(url: string, { ok, headers }: Response): boolean {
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
export function compareFolders(html: string, htmlBefore: string): (url: string) => boolean {
  const [now, before] = [html, htmlBefore].map((page) => readFiles(page).folders ?? {});
  return (url) => {
    if (BUNDLE.test(url)) return false;
    const { pathname } = new URL(url);
    const folder = pathname.split('/').slice(1, -1).slice(0, FOLDER_LEVELS).join('/') || pathname.slice(1);
    return EDITABLE.test(pathname) || !now[folder] || now[folder] !== before[folder];
  };
}

/**
 * Whether a start page belongs to a version of the app, as far as it has come. Only there, the names of scripts come from
 * their content.
 */
export async function isVersion(startPage: Response): Promise<boolean> {
  const html = await startPage.clone().text();
  return !html.includes('</html>') || FILES.test(html);
}

export function readFiles(page: string): Files {
  const [, files] = FILES.exec(page) ?? [];
  return files ? (JSON.parse(files) as Files) : {};
}

/** Answers a function that says whether a file is the one of this version, and all of it. */
export function compareDigests(cache: Cache, html: string): Check {
  let digests: Promise<Record<string, string>> | undefined;
  return async (url, file) => {
    const { pathname } = new URL(url);
    if (EDITABLE.test(pathname)) return isReadable(url, file);
    if (BUNDLE.test(pathname)) return isIntactBundle(url, file);
    const expected = (await (digests ??= loadDigests(cache, html)))[pathname.slice(1)];
    return !expected || (await digest(file)) === expected;
  };
}

/** The hashes of the files by their paths. Empty if the server lacks the list: then all files count as intact. */
async function loadDigests(cache: Cache, html: string): Promise<Record<string, string>> {
  const { digests } = readFiles(html);
  if (!digests) return {};
  const list = (await cache.match(`/${digests}`)) ?? (await fetch(`/${digests}`).catch(() => undefined));
  if (!list?.ok || !digests.includes(await digest(list))) return {};
  for (const { url } of await cache.keys()) if (DIGESTS.test(url) && !url.endsWith(digests)) await cache.delete(url);
  // fails if the device is full, and then the list is loaded again next time
  await cache.put(`/${digests}`, list.clone()).catch(() => undefined);
  return (await list.json()) as Record<string, string>;
}
