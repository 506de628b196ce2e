/*
 * Runs the installing, replacing, removing and playing of packages against a demo site. `download`
 * takes the way through the file pool, whereas `install` writes a file and hands it straight to
 * the helper. `library` and `packageOf` build a tiny package in memory, which tests change in a
 * single point. Each test starts with a fresh login from `beforeEach`, and spies are set only
 * after the steps that they are not meant to see.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { boxPackage, tapPackage } from '../../../../demo-site/data/practice/h5p-packages';
import { bookPackage, sortingPackage } from '../../../../demo-site/data/practice/h5p-tasks';
import { zip } from '../../../../demo-site/data/zip';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreH5PCore } from './classes/core';
import { CoreH5PHelper } from './classes/helper';
import { CORE_H5P_SCHEMA } from './services/database';
import { CoreH5P } from './services/h5p';
import { CoreH5PPluginFileHandler } from './services/handlers/pluginfile';
import type { CoreH5PPackageData } from './types';

let demoSite: DemoSite, site: CoreSite, siteId: string;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite('aino', { schemas: [CORE_H5P_SCHEMA] }));
  siteId = site.getId();
  CorePluginFileDelegate.registerHandler(CoreH5PPluginFileHandler);
  CoreEvents.trigger(CoreEvents.LOGIN, {}, siteId);
  const file = { fileurl: 'https://s.example/x.h5p' };
  // The handler may not take part right after the login event, so this asks until the size is 0. A
  // rejection is turned into another value, which keeps the waiting going.
  await vi.waitFor(async () =>
    expect(await CorePluginFileDelegate.getFileSize(file, siteId).catch(() => 'asked')).toBe(0),
  );
});

/** Downloads a package as an activity does. */
async function download(id: number, name: string): Promise<string> {
  const url = `${demoSite.url}/webservice/pluginfile.php/${id}/mod_h5pactivity/content/0/${name}`;
  await CoreFilepool.downloadUrl(siteId, url);
  return url;
}

/**
 * The address has a query and the base path in front, and `CoreFile.readFile` wants neither. It
 * rejects when the page is not there, which tests use to show that it has gone.
 */
const readPage = async (url: string): Promise<string> =>
  CoreFile.readFile(CoreFile.removeBasePath((await CoreH5P.h5pCore.h5pFS.getContentIndexFileUrl(url)).split('?')[0]));
const install = async (files: Parameters<typeof zip>[0] | Blob, name = 'x.h5p'): Promise<void> => {
  // The name is used for the temporary file and for the address. Another name therefore makes
  // another content, while the same name stands for the same package.
  const file = await CoreFile.writeFile(`tmp/${name}`, files instanceof Blob ? files : zip(files));
  await CoreH5PHelper.saveH5P(`${demoSite.url}/pluginfile.php/1/core_h5p/export/${name}`, file, siteId);
};

it('installs a downloaded package, and finds the page that plays it', async () => {
  const url = await download(9400, 'taps.h5p');
  const page = await readPage(url);
  const { token } = site;
  // The order counts: the script of the button has to come before that of the counter. As a dot
  // matches no line break, all four have to be on one line.
  expect(page).toMatch(/BigButton-1\.0.*big-button\.js.*TapCounter-1\.0.*tap-counter\.js/);
  // The page is a file on the device, so the token must not be written into it.
  expect(page).not.toContain(token);
  const address = new URL(
    await CoreH5P.h5pPlayer.getContentIndexFileUrl(url, { copyright: true }, 'mod_h5pactivity', 55, siteId, {
      saveFreq: 2,
      state: '{"a":"x&y#z 50%"}',
    }),
  );
  expect(Object.fromEntries(address.searchParams)).toEqual({
    displayOptions: '{"copyright":true,"frame":false,"export":false,"embed":false,"icon":false}',
    component: 'mod_h5pactivity',
    trackingUrl: `${demoSite.url}/xapi/activity/55`,
    saveFreq: '2',
    state: '{"a":"x&y#z 50%"}',
  });

  // Removing the file from the pool must also remove the content and its page.
  await CoreFilepool.removeFileByUrl(siteId, url);
  expect(await CoreH5P.h5pFramework.getAllContentData(siteId)).toEqual([]);
  await expect(readPage(url)).rejects.toThrow();
});

it('finds the libraries of contents within contents, and keeps no text from ending the page', async () => {
  const url = await download(9401, 'boxes.h5p');
  const page = await readPage(url);
  const { id } = await CoreH5P.h5pFramework.getContentDataByUrl(url, siteId);
  // The order of the keys is compared, too: the box, which holds the others, comes last.
  expect(Object.keys(await CoreH5P.h5pFramework.loadContentDependencies(id, 'preloaded', siteId))).toEqual([
    'H5P.BigButton',
    'H5P.TapCounter',
    'H5P.Box',
  ]);
  // In an inline script, the start of an HTML comment followed by an opening script tag makes the
  // parser take the next closing script tag for text. The rest of the page would then be
  // swallowed.
  expect(page).not.toContain('<!-- <script>');
  const { filtered } = await CoreH5P.h5pFramework.getContentData(id, siteId);
  // The innermost parameters lie three `contents` deep and have to be kept at that depth.
  expect(JSON.parse(filtered!)).toMatchObject({
    contents: [{ params: { contents: [{ params: { contents: [{ params: { goal: 2 } }] } }] } }],
  });
});

/**
 * `more` comes last and so replaces the defaults. `JSON.stringify` drops undefined values, so
 * `machineName: undefined` yields a library without a name.
 */
const library = (machineName: string, more: object = {}) =>
  JSON.stringify({ title: 'T', machineName, majorVersion: 1, minorVersion: 0, patchVersion: 0, runnable: 1, ...more });
/**
 * The last three entries must be passed over. If `_x/library.json` were read, each of these
 * packages would count as damaged.
 */
const packageOf = (libraryJson: string): Record<string, string> => ({
  'h5p.json':
    '{"title":"T","mainLibrary":"A","preloadedDependencies":[{"machineName":"A","majorVersion":1,"minorVersion":0}]}',
  'content/content.json': '{"x":1}',
  'A-1.0/library.json': libraryJson,
  '_x/library.json': 'no JSON',
  '.git/x': '',
  'note.txt': '',
});

// The first row fails in the search for missing libraries, whose message names both of them. The
// others fail while the files are read, where `processH5PFiles` replaces the cause with one
// general error.
it.each([
  [
    'what it needs is missing',
    library('A', { preloadedDependencies: [{ machineName: 'B', majorVersion: 2, minorVersion: 1 }] }),
    /B 2\.1.*A 1\.0/,
  ],
  ['its name leads elsewhere', library('../../filepool/x'), /is damaged/],
  ['it has no name', library('A', { machineName: undefined }), /is damaged/],
  ['its version is none', library('A', { minorVersion: '../1' }), /is damaged/],
  ['a script is missing', library('A', { preloadedJs: [{ path: 'a.js' }] }), /is damaged/],
  ['nobody can read what it says', '{', /is damaged/],
])('stores nothing of a package when %s', async (_, libraryJson, message) => {
  await expect(install(packageOf(libraryJson))).rejects.toThrow(message);
  await expect(CoreH5P.h5pFramework.getLatestLibraryVersion('A', siteId)).rejects.toThrow(
    'Missing required library: A',
  );
  // The folder into which the package was unpacked must be gone after a failure, too.
  await expect(CoreFile.getDir('tmp/h5p/x')).rejects.toThrow();
});

it('replaces a library by a newer patch only, and has the pages of its contents written again', async () => {
  await install({ ...packageOf(library('A', { preloadedJs: [{ path: 'a.js' }] })), 'A-1.0/a.js': '' });
  const [{ id, foldername }] = await CoreH5P.h5pFramework.getAllContentData(siteId);
  const first = await CoreH5P.h5pFramework.getLatestLibraryVersion('A', siteId);
  // The same patch, but without the script. Had it replaced the first, `a.js` would no longer be
  // on the page.
  await install(packageOf(library('A')), 'same.h5p');
  const page = CoreH5P.h5pCore.h5pFS.getContentIndexPath(foldername, siteId);
  expect((await CoreFile.readFile(page)).includes('a.js')).toBe(true);

  await install(packageOf(library('A', { patchVersion: 3 })), 'newer.h5p');
  // The id stays the same, so contents that refer to the library needn't be changed.
  expect(await CoreH5P.h5pFramework.getLatestLibraryVersion('A', siteId)).toMatchObject({
    id: first.id,
    patchversion: 3,
  });
  // The page is only deleted and `filtered` emptied. Both are made again when the content is
  // needed next.
  await expect(CoreFile.getFile(page)).rejects.toThrow();
  expect((await CoreH5P.h5pFramework.getContentData(id, siteId)).filtered).toBeNull();
});

it('only unpacks the libraries that are not on the device yet', async () => {
  await install(tapPackage(), 'a.h5p');
  const read = vi.spyOn(CoreH5P.h5pValidator, 'processH5PFiles');
  await install({ ...packageOf(library('A')), 'H5P.TapCounter-1.0/library.json': library('H5P.TapCounter') }, 'b.h5p');
  // The spy was set after the first installation, so its first result is that of `b.h5p`. It calls
  // the real method, which is why the recorded value is a promise.
  const { librariesJsonData } = (await read.mock.results[0].value) as CoreH5PPackageData;
  expect(Object.keys(librariesJsonData)).toEqual(['A 1.0']);
});

it('leaves the older library as it was when the newer one has no room', async () => {
  await install(tapPackage(), 'a.h5p');
  const before = await CoreH5P.h5pFramework.getLatestLibraryVersion('H5P.TapCounter', siteId);
  // This relies on `saveLibrary` of the storage writing the files before the row: the failure
  // comes before the database is touched.
  vi.spyOn(CoreH5P.h5pCore.h5pFS, 'saveLibrary').mockRejectedValue(new Error('Full'));
  await expect(install({ ...packageOf(library('H5P.TapCounter', { patchVersion: 9 })) }, 'b.h5p')).rejects.toThrow(
    'Full',
  );
  expect(await CoreH5P.h5pFramework.getLatestLibraryVersion('H5P.TapCounter', siteId)).toEqual(before);
});

it('plays what was chosen from the content itself, and the content keeps its own title', async () => {
  const installed = async (file: Blob) => {
    await install(file);
    const [{ id }] = await CoreH5P.h5pFramework.getAllContentData(siteId);
    const content = await CoreH5P.h5pFramework.loadContent(id, undefined, siteId);
    return { played: JSON.parse(content.filtered!) as unknown, metadata: content.metadata };
  };
  // `places` refers to other parts of the content, and its values must outlast the filtering. The
  // empty object matches any second thing.
  expect(await installed(sortingPackage())).toMatchObject({ played: { things: [{ places: ['0', '1'] }, {}] } });
  // The book has a title among its parameters and another in its metadata, and neither may replace
  // the other.
  expect(await installed(bookPackage())).toMatchObject({
    played: { title: 'A small book' },
    metadata: { title: 'Bridges of the world' },
  });
});

// Each address contains `core_h5p/export`, but in the query, behind another path, with steps to a
// parent folder, with a `file` parameter or with encoded slashes. Looking for that text alone
// would accept them all.
it.each([
  'pluginfile.php/5/mod_forum/attachment/7/x.h5p?a=/pluginfile.php/1/core_h5p/export/',
  'tokenpluginfile.php/key1/9/user/private/pluginfile.php/1/core_h5p/export/x.h5p',
  'pluginfile.php/1/core_h5p/export/../../../5/mod_forum/attachment/7/x.h5p',
  'pluginfile.php/1/core_h5p/export/%2e%2e/%2e%2e/%2e%2e/5/mod_forum/attachment/7/x.h5p',
  'pluginfile.php/1/core_h5p/export/x.h5p?file=/5/mod_forum/attachment/7/x.h5p',
  'pluginfile.php/1/core_h5p/export/x.h5p?%20file=/5/mod_forum/attachment/7/x.h5p',
  'pluginfile.php/5%2fassignsubmission_file%2fsubmission_files%2f7/core_h5p/export/x.h5p',
])('takes no package that the site has not checked: %s', async (path) => {
  const file = { fileurl: `${demoSite.url}/${path}` };
  await expect(CorePluginFileDelegate.getDownloadableFile(file, siteId)).rejects.toThrow();
});

it('installs a package once, however many ask for it', async () => {
  const unzip = vi.spyOn(CoreH5P.h5pValidator, 'processH5PFiles');
  // Both calls use the same address at the same time, so the second has to join the first instead
  // of unpacking again.
  await Promise.all([install(boxPackage()), install(boxPackage())]);
  expect(unzip).toHaveBeenCalledTimes(1);
});

it('knows the newest version, and the add-ons of it', async () => {
  // Versions have to be compared as numbers: 1.10 is newer than 1.2, although "10" comes before
  // "2" as text.
  const versions = [
    [1, 2, 9],
    [1, 10, 0],
    [1, 10, 5],
  ] as const;
  for (const [majorVersion, minorVersion, patchVersion] of versions) {
    await CoreH5P.h5pFramework.saveLibraryData(
      { machineName: 'M', title: 'M', majorVersion, minorVersion, patchVersion, addTo: {} },
      siteId,
    );
  }
  expect(await CoreH5P.h5pFramework.getLatestLibraryVersion('M', siteId)).toMatchObject({
    minorversion: 10,
    patchversion: 5,
  });
  // Patch 9 belongs to 1.2 and is left out, while both patches of 1.10 are returned.
  expect((await CoreH5P.h5pFramework.loadAddons(siteId)).map(({ patchVersion }) => patchVersion).sort()).toEqual([
    0, 5,
  ]);
  await expect(CoreH5P.h5pFramework.getLibrary('M', 3, 0, siteId)).rejects.toThrow('Libary not found.');
});

it('knows what the site wants to be shown', () => {
  const { h5pPlayer } = CoreH5P;
  const options = (params: Record<string, string>) => h5pPlayer.getDisplayOptionsFromUrlParams(params);
  expect([options({ copyright: '1' }), options({ copyright: '0' }), options({})]).toEqual([
    { copyright: true, frame: true, icon: true, embed: false, export: false },
    { copyright: false, frame: false, icon: true, embed: false, export: false },
    {},
  ]);
  // The `webservice` part and the token are taken out before the address is encoded. Options that
  // are not given become 0, and `icon` doesn't appear at all.
  expect(
    h5pPlayer.calculateOnlinePlayerUrl(
      'https://s.example',
      'https://s.example/webservice/pluginfile.php/1/a b.h5p?token=1',
      { icon: true },
    ),
  ).toBe(
    'https://s.example/h5p/embed.php?frame=0&export=0&embed=0&copyright=0&url=https%3A%2F%2Fs.example%2Fpluginfile.php%2F1%2Fa%20b.h5p',
  );
  expect(CoreH5PCore.libraryToString({ name: 'A', majorVersion: 1, minorVersion: 2 })).toBe('A 1.2');
});
