/*
 * Tests pages against the demo site: downloading and reading them offline, finding the main file,
 * recognising revisions, and the calls for reading and logging. Each test gets a fresh site and
 * the same module, which is picked from the course by its id.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { addPrefetchHandlers, modulesOf, useCourses } from '@/core/features/course/testing';
import type { CoreCourseModuleContentFile, CoreCourseModuleData } from '@/core/features/course/types';
import { CoreFilepool } from '@/core/services/filepool';
import { playConnection } from '@/testing/demo-site';
import { ADDON_MOD_PAGE_COMPONENT } from './constants';
import { AddonModPagePluginFileHandler } from './services/handlers/plugin-file';
import { AddonModPagePrefetchHandler } from './services/handlers/prefetch';
import { AddonModPage } from './services/page';
import { AddonModPageHelper } from './services/page-helper';

const PRACTICE = 90;
const PICTURES = 9361;
let demoSite: DemoSite, site: CoreSite, module: CoreCourseModuleData;

beforeEach(async () => {
  ({ demoSite, site } = await useCourses('aino'));
  module = (await modulesOf(PRACTICE, 'page')).find(({ id }) => id === PICTURES)!;
});

it('is there offline once it was downloaded, with what it shows', async () => {
  await addPrefetchHandlers(site, AddonModPagePrefetchHandler);
  await AddonModPagePrefetchHandler.download(module, PRACTICE);
  // Both the reported connection and the demo site go offline, so whatever is read from here on
  // has to come from what was stored.
  playConnection('none');
  demoSite.offline = true;
  const html = await AddonModPageHelper.getPageHtml(module.contents!, module.id);
  const addresses = [...html.matchAll(/(?:src|href)="([^"]+)"/g)].map(([, url]) => url);
  // What comes before the file's path is cut off and the rest decoded, so that a name with spaces
  // such as `drawings/truss of steel.svg` can be compared as it is written.
  expect(addresses.map((url) => decodeURIComponent(url.replace(/.*\/content\/0\//, '')))).toEqual([
    'beam.svg',
    'drawings/truss of steel.svg',
    'hum.wav',
    'Table.pdf',
  ]);
  // The status is asked for repeatedly, so the test doesn't depend on it being stored by the time
  // the download resolves.
  await vi.waitFor(async () =>
    expect(await CoreFilepool.getPackageStatus(site.getId(), ADDON_MOD_PAGE_COMPONENT, module.id)).toBe(
      CoreConstants.DOWNLOADED,
    ),
  );
  // One address whose lookup rejects is enough to fail the test.
  await Promise.all(addresses.map((url) => CoreFilepool.getInternalUrlByUrl(site.getId(), url)));
  expect(await AddonModPage.getPageData(PRACTICE, PICTURES)).toMatchObject({
    name: 'A page with pictures &amp; sounds',
  });
});

it('can still be read when the line is too bad for what has changed', async () => {
  const read = (): Promise<string> => AddonModPageHelper.getPageHtml(module.contents!, module.id);
  const html = await read();
  // Marks the stored files as out of date before the site goes offline. The second read can't
  // renew them and has to give the same HTML as the first.
  await CoreFilepool.invalidateFilesByComponent(site.getId(), ADDON_MOD_PAGE_COMPONENT, module.id, false);
  demoSite.offline = true;
  expect(await read()).toBe(html);
});

it('needs its main file, which is no other index', async () => {
  const file = (fileurl: string, filename = 'index.html') =>
    ({ type: 'file', filename, filepath: '/', fileurl }) as CoreCourseModuleContentFile;
  // The first has the right name, but `3/sub/` stands inside the path that is looked for. The
  // second has the right path in its address, but the name `a.html`.
  const others = [
    file('https://s/pluginfile.php/1/mod_page/content/3/sub/index.html'),
    file('https://s/pluginfile.php/1/mod_page/content/index.html', 'a.html'),
  ];
  await expect(AddonModPageHelper.getPageHtml(others, 1)).rejects.toThrow('Could not locate the index page');
  // Here the path is inside a query parameter with its slashes encoded, which has to count as
  // well.
  expect(AddonModPageHelper.isMainPage(file('https://s/pluginfile.php?file=1%2Fmod_page%2Fcontent%2Findex.html'))).toBe(
    true,
  );
});

it('knows its files whatever their revision', () => {
  expect(
    '/15/mod_page/content/3/a.png'.match(
      AddonModPagePluginFileHandler.getComponentRevisionRegExp(['15', 'mod_page', 'content', '3'])!,
    )?.[1],
  ).toBe('3');
  // A path that ends at `intro` has no revision, so there is no pattern for it.
  expect(AddonModPagePluginFileHandler.getComponentRevisionRegExp(['15', 'mod_page', 'intro'])).toBeUndefined();
});

it('is a thing of the course', async () => {
  await expect(AddonModPage.getPageData(PRACTICE, 1)).rejects.toThrow('This activity was not found');
  await AddonModPage.logView(module.instance!);
  expect(demoSite.received.at(-1)).toMatchObject({
    name: 'mod_page_view_page',
    params: { pageid: String(module.instance) },
  });
});
