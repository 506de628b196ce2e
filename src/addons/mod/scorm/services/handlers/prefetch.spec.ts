/*
 * Runs the download handler against a demo site and checks three things together: the steps it
 * announces, the status the filepool ends with, and what is left in the package's folder. A fresh
 * site, module and folder are set up before each test, and the small helpers read these shared
 * variables when they are called. Failures are provoked by changing the demo site's files or by
 * making its next answer to a named function an error.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { ADDON_MOD_SCORM_COMPONENT } from '../../constants';
import { Packages, PRACTICE, usePackages } from '../../testing';
import { AddonModScorm } from '../scorm';
import { type AddonModScormOnDownload, AddonModScormPrefetchHandler as handler } from './prefetch';

/**
 * Reassigned before each test, so the helpers below may be called only from within a test.
 */
let demoSite: DemoSite, site: CoreSite, module: CoreCourseModuleData, folder: string;
beforeEach(async () => {
  ({ demoSite, site } = await usePackages());
  module = await CoreCourse.getModule(Packages.WALK, PRACTICE);
  folder = await AddonModScorm.getScormFolder(module.url!);
});

/**
 * Asks the site itself, so the hash and the address compared in the tests are not older stored
 * ones.
 */
const getScorm = () =>
  AddonModScorm.getScorm(PRACTICE, module.id, { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK });
const status = (): Promise<string> => CoreFilepool.getPackageStatus(site.getId(), ADDON_MOD_SCORM_COMPONENT, module.id);
const setOutdated = (): Promise<void> =>
  CoreFilepool.storePackageStatus(site.getId(), CoreConstants.OUTDATED, ADDON_MOD_SCORM_COMPONENT, module.id);
/** The steps of a download, and whether it went well. */
async function download(): Promise<[(string | undefined)[], boolean]> {
  const told = vi.fn<AddonModScormOnDownload>();
  // A rejection becomes false, so a failed download can be compared together with the steps it got
  // through.
  const isDone = await handler.download(module, PRACTICE, undefined, told).then(
    () => true,
    () => false,
  );
  // Progress events carry no message, so the filter leaves only the keys of the steps, in the
  // order in which they were told.
  return [told.mock.calls.map(([{ message }]) => message).filter((message) => message), isDone];
}

it('extracts a package, and fetches it again only when it is another one', async () => {
  expect(await download()).toEqual([['core.downloading', 'core.unzipping'], true]);
  const { sha1hash, packageurl = '' } = await getScorm();
  // The hash that the handler returns at the end of a download is kept as the package's extra.
  expect([
    await status(),
    await CoreFilepool.getPackageExtra(site.getId(), ADDON_MOD_SCORM_COMPONENT, module.id),
  ]).toEqual([CoreConstants.DOWNLOADED, sha1hash]);
  expect(await CoreFile.readFile(`${folder}/step.html`)).toContain('I have seen it');
  // the package is deleted after its content was extracted
  await expect(
    CoreFilepool.getFilePathByUrl(site.getId(), packageurl).then((path) => CoreFile.getFile(path)),
  ).rejects.toThrow();
  expect(await handler.getDownloadedSize(module)).toBeGreaterThan(1000);

  expect(await download()).toEqual([[], true]); // as in the download that follows each attempt
  // Being outdated is not enough to fetch the package again: the hash is still the same, so no
  // step is told and only the status changes.
  await setOutdated();
  expect([await download(), await status()]).toEqual([[[], true], CoreConstants.DOWNLOADED]);
  demoSite.module(module.id).module.record = { sha1hash: 'new' };
  // The handler doesn't insist on the network when it reads the record, so the stored one has to
  // go before the new hash is seen.
  await AddonModScorm.invalidateScormData(PRACTICE);
  await setOutdated();
  expect(await download()).toEqual([['core.downloading', 'core.unzipping'], true]);

  await handler.removeFiles(module);
  await handler.removeFiles(module); // there is nothing left to remove
  await expect(CoreFile.getDir(folder)).rejects.toThrow();
});

it('is complete only when the package opens without a line', async () => {
  localStorage.removeItem(`frame-page:${folder}`);
  let late: EventTarget | undefined;
  // Load events don't bubble, but they pass the document on their way down. A capturing listener
  // there can stop one before its target hears of it, and keeps the target to release it later.
  const keepBack = (event: Event): void => {
    event.stopPropagation();
    late = event.target!;
  };
  document.addEventListener('load', keepBack, true);
  const downloading = download();
  // Waits until a load is held back and the package is unpacked. From then on the download hangs
  // on that load, so the status must still be the one of a running download.
  await vi.waitFor(
    async () => expect([!!late, (await CoreFile.getDir(folder)).isDirectory]).toEqual([true, true]),
    5000,
  );
  expect(await status()).toBe(CoreConstants.DOWNLOADING);
  // The listener has to go first, or it would swallow the event sent by hand as well and the
  // download would not end.
  document.removeEventListener('load', keepBack, true);
  late!.dispatchEvent(new Event('load'));
  expect([(await downloading)[1], await status()]).toEqual([true, CoreConstants.DOWNLOADED]);
});

it('forgets a package that is broken', async () => {
  const path = `/${module.id}/mod_scorm/content/0/walk.zip`;
  await getScorm();
  const { content } = demoSite.files.get(path)!;
  // The transfer succeeds and the extraction fails, which is why both steps are told before the
  // rejection.
  demoSite.files.add(path, 'no archive at all');
  expect([await download(), await status()]).toEqual([
    [['core.downloading', 'core.unzipping'], false],
    CoreConstants.NOT_DOWNLOADED,
  ]);
  demoSite.files.add(path, content);
  // Works only because the handler removes the fetched archive even when extracting it fails;
  // otherwise the broken one could be found again.
  expect((await download())[1]).toBe(true);
});

it('fails without what the package needs to open', async () => {
  // The handler lets an error in reading the parts fail the whole download, while errors in access
  // information are ignored, as the second half shows.
  demoSite.failNext('dberror', { functionName: 'mod_scorm_get_scorm_scoes' });
  expect([(await download())[1], await status()]).toEqual([false, CoreConstants.NOT_DOWNLOADED]);
  demoSite.failNext('dberror', { functionName: 'mod_scorm_get_scorm_access_information' });
  expect((await download())[1]).toBe(true);
});

it('knows what can’t be downloaded', async () => {
  const other = await CoreCourse.getModule(Packages.OTHER_STANDARD, PRACTICE);
  const closed = await CoreCourse.getModule(Packages.NOT_OPEN, PRACTICE);
  // Either a warning message in the record or an unsupported standard makes the answer false.
  expect(await Promise.all([module, other, closed].map((one) => handler.isDownloadable(one, PRACTICE)))).toEqual([
    true,
    false,
    false,
  ]);
  // A size of -1 with total false says that no size can be given; the handler doesn't try to
  // calculate one for an unsupported package.
  expect([await handler.getDownloadSize(other, PRACTICE), await handler.getFiles(other, PRACTICE)]).toEqual([
    { size: -1, total: false },
    [],
  ]);
  expect([
    (await handler.getDownloadSize(module, PRACTICE)).total,
    (await handler.getFiles(module, PRACTICE)).length,
  ]).toEqual([true, 1]);
  await expect(handler.download(other, PRACTICE)).rejects.toThrow('SCORM 1.2');
});
