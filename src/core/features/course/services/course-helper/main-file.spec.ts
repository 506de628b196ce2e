/*
 * Checks by which way a resource's main file opens (device, site or browser) and which download
 * status is left behind. Before each test the three ways of opening are replaced by spies that
 * only append a short note to `opened`. The tests then change the connection, the files of the
 * demo site or the first entry of `contents`, run the helper, and compare the notes and the
 * status.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreUtilsProvider } from '@/core/services/utils';
import { playConnection } from '@/testing/demo-site';
import { CoreCourseResourcePrefetchHandlerBase } from '../../classes/resource-prefetch-handler';
import { addPrefetchHandlers, BRIDGES, modulesOf, useCourses } from '../../testing';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourseHelper } from '../course-helper';

/**
 * The handler and the calls below share this value, so that `status` reads the package that the
 * handler stores.
 */
const COMPONENT = 'mod_resource';
const { DOWNLOADED, NOT_DOWNLOADED } = CoreConstants;
let demoSite: DemoSite, site: CoreSite, resource: CoreCourseModuleData, opened: string[];

class ResourceHandler extends CoreCourseResourcePrefetchHandlerBase {
  override modName = 'resource';
  override component = COMPONENT;
}

beforeEach(async () => {
  ({ demoSite, site } = await useCourses());
  await addPrefetchHandlers(site, new ResourceHandler());
  [resource] = await modulesOf(BRIDGES, 'resource');
  opened = [];
  const utils = TestBed.inject(CoreUtilsProvider);
  // Cuts the folders and then an underscore with 32 hex digits, so that the notes don't depend on
  // them.
  const nameOf = (path: string): string => path.replace(/.*\//, '').replace(/_[\da-f]{32}/, '');
  vi.spyOn(utils, 'openFile').mockImplementation(async (path) => void opened.push(`file ${nameOf(path)}`));
  // Only the hash is noted, which is where the helper puts its mark for embedded files.
  vi.spyOn(utils, 'openOnlineFile').mockImplementation(async (url) => void opened.push(`online ${new URL(url).hash}`));
  vi.spyOn(utils, 'openInBrowser').mockImplementation(
    async (url) => void opened.push(`browser ${new URL(url).search}`),
  );
});

const open = (): Promise<void> => CoreCourseHelper.downloadModuleAndOpenFile(resource, BRIDGES, COMPONENT, resource.id);
const status = (): Promise<string> => CoreFilepool.getPackageStatus(site.getId(), COMPONENT, resource.id);

test('downloads a small file and opens it, also later without a connection', async () => {
  await open();
  // The second opening has to do without the site: for a downloaded activity the helper takes the
  // address on the device and doesn't try a download.
  playConnection('none');
  await open();
  expect([opened, await status()]).toEqual([['file Course%20guide.pdf', 'file Course%20guide.pdf'], DOWNLOADED]);
});

test('opens nothing that was never there', async () => {
  playConnection('none');
  await expect(open()).rejects.toBeInstanceOf(CoreNetworkError);
  // The site's list, the list in memory and the file itself all go, so that no source still names
  // a file.
  demoSite.module(resource.id).module.files = {};
  resource.contents = [];
  demoSite.files.delete('/203/mod_resource/content/0/Course guide.pdf');
  playConnection('wifi');
  await expect(open()).rejects.toThrow('This file could not be found.');
});

test('downloads again what somebody has deleted', async () => {
  await open();
  const [{ fileurl = '' }] = resource.contents!;
  // Only the file goes, while the stored status still says downloaded. The helper notices when it
  // looks up the address, resets the status and downloads again.
  await CoreFile.removeFile(await CoreFilepool.getFilePathByUrl(site.getId(), fileurl));
  await open();
  expect([opened.length, await status()]).toEqual([2, DOWNLOADED]);
});

test.each([
  ['wifi', DOWNLOADED],
  ['cellular', NOT_DOWNLOADED],
] as const)('plays a large film from the site, with %s', async (connection, after) => {
  playConnection(connection);
  demoSite.files.add('/203/mod_resource/content/0/film.mp4', 'a film');
  const [file] = resource.contents!;
  const fileurl = file.fileurl.replace('Course%20guide.pdf', 'film.mp4');
  // The size is merely declared, 500,000,000 for a content of six characters, as the helper
  // decides by `filesize`.
  const film = { ...file, filename: 'film.mp4', fileurl, filesize: 5e8 };
  await CoreCourseHelper.downloadModuleAndOpenFile(resource, BRIDGES, COMPONENT, resource.id, [film]);
  expect(opened).toEqual(['online #zuvuzivoruro-embedded']);
  // The opener doesn't wait for its background download, so the status may change after it has
  // returned.
  await vi.waitFor(async () => expect(await status()).toBe(after));
});

test('leaves to the browser what only its own site can show', async () => {
  const [file] = resource.contents!;
  // The helper first drops `&offline=1`, then `forcedownload=1&`, which leaves `?a=2`. A token may
  // follow.
  const fileurl = `${file.fileurl}?forcedownload=1&a=2&offline=1`;
  Object.assign(file, { fileurl, isexternalfile: true, mimetype: 'application/vnd.google-apps.document' });
  await open();
  expect(opened).toEqual([expect.stringMatching(/^browser \?a=2(&token=\w+)?$/)]);
});
