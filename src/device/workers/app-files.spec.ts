/*
 * Runs `keepApp` and `answerForApp` on real caches against a server that is only the record
 * `files`. Tests swap this record between calls: a missing path gives 404, the text "cut off"
 * makes the request fail, and "half" is content that doesn't fit its digest. What a test then
 * finds in the cache, or in `asked`, shows what was stored or loaded. Both caches are deleted
 * after each test, as leftovers would turn a first installation into an update.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { answerForApp, isForApp, keepApp } from './app-files';
import { digestOf } from './intact';
import { routeStart } from './start-routes';

const PICTURE = 'svg/star.svg';
const url = (path: string): string => new URL(path, location.origin).href;
const hash = (text: string): Promise<string> => digestOf(new TextEncoder().encode(text).buffer);

/** What the server has, and the paths that were asked for since the test has last looked. */
let files: Record<string, string>;
let asked: string[];

/** A version of the app with two scripts and a picture, whose name is the same in all versions. */
async function makeVersion(
  name: string,
): Promise<{ files: Record<string, string>; scripts: string[]; packs: string[] }> {
  const scripts: Record<string, string> = {};
  // The digest in the name changes with the code, so two versions share no script.
  for (const code of [`first(${name})`, `second(${name})`]) scripts[`chunk-${await hash(code)}.js`] = code;
  const others = { [PICTURE]: `<svg id="${name}"/>` };
  const packs: Record<string, string> = {};
  const lastFiles: Record<string, string> = {};
  for (const content of [scripts, others]) {
    const pack = JSON.stringify(content);
    const packName = `pack.${await hash(pack)}.json`;
    packs[packName] = pack;
    // For the first pack this is the second script, for the other one the picture.
    lastFiles[packName] = Object.keys(content).at(-1)!;
  }
  // Scripts need no entry here, as their names carry their digests.
  const digests = JSON.stringify({ [PICTURE]: await hash(others[PICTURE]!) });
  const list = `digests.${await hash(digests)}.json`;
  const data = JSON.stringify({ folders: { svg: name }, digests: list, packs: lastFiles });
  // `keepApp` takes the script names from this text, and rejects a page without the closing tag.
  const page = `<html>${Object.keys(scripts).join()}<script type="application/json" id="files">${data}</script></html>`;
  return {
    files: { '': page, ...scripts, ...others, ...packs, [list]: digests },
    scripts: Object.keys(scripts),
    packs: Object.keys(packs),
  };
}

/** What the device answers when there is no connection. */
async function answerOffline(path: string): Promise<string> {
  // Each request now gets a 404 with an empty body, so the expected text can only come from the
  // cache. Tests have to set `files` again before they next need the server.
  files = {};
  return (await answerForApp(new Request(url(path)))).text();
}

beforeEach(() => {
  Object.assign(globalThis, { KESTRO_FILES: [PICTURE] });
  asked = [];
  vi.spyOn(globalThis, 'fetch').mockImplementation((request) => {
    const path = new URL(request instanceof Request ? request.url : String(request), location.origin).pathname.slice(1);
    asked.push(path);
    if (files[path] === 'cut off') return Promise.reject(new TypeError('Failed to fetch'));
    // The settings file mostly gets a 404 here. `keepApp` accepts that, as the start page doesn't
    // name it.
    return Promise.resolve(new Response(files[path], { status: path in files ? 200 : 404 }));
  });
});
afterEach(() => Promise.all(['app', 'app-next'].map((name) => caches.delete(name))));

it('goes on where the first installation was cut off', async () => {
  const { files: whole, scripts, packs } = await makeVersion('a');
  files = { ...whole, [packs[1]!]: 'cut off' };
  await expect(keepApp([])).rejects.toThrow();

  files = whole;
  asked = [];
  await keepApp([]);
  expect(asked).toContain(packs[1]);
  // The scripts were stored from the first pack, and the picture comes with the second, so none is
  // requested by itself.
  for (const path of [packs[0], ...scripts, PICTURE]) expect(asked).not.toContain(path);
  expect(await answerOffline(PICTURE)).toBe(whole[PICTURE]);
  expect(await answerOffline(scripts[0]!)).toBe(whole[scripts[0]!]);
});

it('leaves the last space of a new device to the data of its users', async () => {
  // Leaves 50 MB, less than the 100 MB in `ROOM`. The later 80 % leave 200 MB.
  const space = vi.spyOn(navigator.storage, 'estimate').mockResolvedValue({ quota: 1e9, usage: 0.95e9 });
  ({ files } = await makeVersion('a'));
  await expect(keepApp([])).rejects.toThrow('too little room');
  expect(await (await caches.open('app')).keys()).toEqual([]);

  space.mockResolvedValue({ quota: 1e9, usage: 0.8e9 });
  await keepApp([]);
  expect(await caches.match('/')).toBeDefined();
});

it('never mixes two versions when the server gets the next one before the first is complete', async () => {
  const [a, b] = [await makeVersion('a'), await makeVersion('b')];
  // The settings are loaded last, so the picture of "a" is stored by then, but not the start page.
  files = { ...a.files, 'assets/settings.js': 'cut off' };
  await expect(keepApp([])).rejects.toThrow();
  // Without a start page, the stored picture isn't trusted to be current. The server is asked
  // first, and the copy is only the fallback.
  files = { [PICTURE]: 'cut off' };
  expect(await (await answerForApp(new Request(url(PICTURE)))).text()).toBe(a.files[PICTURE]);

  files = b.files;
  expect(await (await answerForApp(new Request(url(PICTURE)))).text()).toBe(b.files[PICTURE]);

  // the server lacks the picture for a moment, so the device must have none rather than the old one
  files = { ...b.files, [PICTURE]: 'half', [b.packs[1]!]: 'half' };
  // No start page is stored yet, so this installs again and first deletes the picture of "a". The
  // half picture is skipped without an error, as the start page doesn't name it.
  await keepApp([]);
  expect(await caches.match(url(PICTURE))).toBeUndefined();
  expect(await answerOffline(b.scripts[1]!)).toBe(b.files[b.scripts[1]!]);
});

it('loads the files one by one if the server has no packs, and a new version once all of it is there', async () => {
  const [a, b] = [await makeVersion('a'), await makeVersion('b')];
  const withoutPacks = ({ files: all, packs }: typeof a) =>
    Object.fromEntries(Object.entries(all).filter(([path]) => !packs.includes(path)));
  files = withoutPacks(a);
  await keepApp([]);
  // A half script does stop the update, since the start page names it. The picture of "a" stays in
  // use.
  files = { ...withoutPacks(b), [b.scripts[1]!]: 'half' };
  await expect(keepApp([])).rejects.toThrow("isn't complete");
  expect(await answerOffline(PICTURE)).toBe(a.files[PICTURE]);

  files = withoutPacks(b);
  await keepApp([]);
  expect(await answerOffline(PICTURE)).toBe(b.files[PICTURE]);
});

it('keeps no file of the version before if the server gets the new one later than the start page', async () => {
  const [a, b] = [await makeVersion('a'), await makeVersion('b')];
  files = a.files;
  await keepApp([]);
  files = { ...b.files, [PICTURE]: a.files[PICTURE]! };
  // The server's picture doesn't fit the digest of "b", and neither does the stored one, so that
  // is deleted.
  await keepApp([]);
  expect(await caches.match(url(PICTURE))).toBeUndefined();

  files = b.files;
  // The start page is the same as before, so this only brings files that are missing.
  await keepApp([]);
  expect(await answerOffline(PICTURE)).toBe(b.files[PICTURE]);
});

it('stores files so that the browser finds them by itself, also if the server says that they depend on the browser', async () => {
  const headers = { Vary: 'Accept-Encoding, Accept' };
  const find = async (path: string): Promise<string | undefined> =>
    (await caches.match(new Request(url(path), { headers: { Accept: 'anything' } })))?.text();
  const { files: whole, scripts } = await makeVersion('a');
  const cache = await caches.open('app');
  for (const path of ['', scripts[0]!]) await cache.put(url(path), new Response(whole[path], { headers }));
  // The stored requests have no `Accept` header and this one has, so `Vary` prevents a match.
  expect(await find('')).toBeUndefined();
  // A plain event has no `addRoutes`, which `routeStart` needs.
  await routeStart(Object.assign(new Event('install') as ExtendableEvent, { addRoutes: () => Promise.resolve() }));
  for (const path of ['', scripts[0]!]) expect(await find(path)).toBe(whole[path]);

  const next = await makeVersion('b');
  vi.mocked(fetch).mockImplementation((request) => {
    const { pathname } = new URL(request instanceof Request ? request.url : String(request), location.origin);
    return Promise.resolve(new Response(next.files[pathname.slice(1)], { headers }));
  });
  await keepApp([]);
  for (const path of ['', next.scripts[0]!]) expect(await find(path)).toBe(next.files[path]);
});

// "%20" and bytes from "%80" up, as in "%C3%A4", have to be escaped and are allowed. "%73" is just
// another way to write "s", so it would lead to a second copy.
it.each([
  ['svg/star.svg?1', true],
  ['svg/our%20st%C3%A4r%20(1).svg', true],
  ['svg/%73tar.svg', false],
  ['svg//star.svg', false],
  ['svg/x%2F..%2Fstar.svg', false],
  ['chunk%2DABCDEFGH.js', false],
])('keeps one copy of a file: %s is answered from the device: %s', (path, expected) => {
  expect(isForApp(new Request(url(path)))).toBe(expected);
});
