/*
 * Runs package downloads through CoreFilepool and checks the files in storage, the stored record
 * and the texts collected in pool.told. Package statuses are told as plain words, while texts
 * about single files contain a colon, so the tests that download filter by it. The later tests
 * store statuses directly, without a transfer, to check what a record keeps and how several
 * statuses are combined.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreFile } from '@/core/services/file';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool, type CoreFilepoolPackageProgress } from '@/core/services/filepool';
import { CoreTimeUtilsProvider } from '@/core/services/time-utils';
import { holdAnswers } from '@/testing/demo-site';
import { COMPONENT, type PoolTest, usePool } from './testing';

const { DOWNLOADED, DOWNLOADING, NOT_DOWNLOADABLE, NOT_DOWNLOADED, OUTDATED } = CoreConstants;
let pool: PoolTest, siteId: string, files: CoreWSFile[];
beforeEach(async () => {
  pool = await usePool();
  siteId = pool.siteId;
  files = ['a.html', 'b.css'].map((filename) => ({
    fileurl: pool.addFile(filename),
    filename,
    filepath: filename === 'b.css' ? '/css/' : '/',
  }));
});

it.each(['downloadPackage', 'prefetchPackage'] as const)('%s stores the files in their folders', async (operation) => {
  const folder = `${CoreFilepool.getFilepoolFolderPath(siteId)}/package`;
  const progress: number[] = [];
  const onProgress = (event: CoreFilepoolPackageProgress): void => void progress.push(event.loaded);
  const download = CoreFilepool[operation](siteId, files, COMPONENT, 7, 'revision 3', folder, onProgress);
  // Asked with '7' although the download began with 7: both must lead to the same key, and toBe
  // demands the very same promise.
  expect(CoreFilepool.getPackageDownloadPromise(siteId, COMPONENT, '7')).toBe(download);
  await download;
  expect(await CoreFile.readFile(`${folder}/css/b.css`)).toBe('content of b.css');
  expect(pool.told.filter((text) => !text.includes(':'))).toEqual([DOWNLOADING, DOWNLOADED]);
  expect(await CoreFilepool.getPackageExtra(siteId, COMPONENT, 7)).toBe('revision 3');
  expect(CoreFilepool.getPackageDownloadPromise(siteId, COMPONENT, 7)).toBeUndefined();
  // 'content of a.html' has 17 characters and 'content of b.css' has 16, which makes 33.
  // Prefetching is left out, as files are added to the queue without a progress callback.
  if (operation === 'downloadPackage') expect(progress[progress.length - 1]).toBe(33);
});

it('goes back to the old status when a file fails', async () => {
  const now = vi.spyOn(TestBed.inject(CoreTimeUtilsProvider), 'timestamp').mockReturnValue(100);
  await CoreFilepool.downloadPackage(siteId, files, COMPONENT, 7);
  pool.told.length = 0;
  // The second start stores 200 as the download time and moves 100 to the previous one. The
  // failure has to bring 100 back, or changes made on the site in between would be missed.
  now.mockReturnValue(200);
  await expect(
    CoreFilepool.downloadPackage(siteId, [...files, { url: pool.addFile('x').replace('/x', '/none') }], COMPONENT, 7),
  ).rejects.toThrow();
  expect(pool.told.filter((text) => !text.includes(':'))).toEqual([DOWNLOADING, DOWNLOADED]);
  expect(await CoreFilepool.getPackageData(siteId, COMPONENT, 7)).toMatchObject({
    status: DOWNLOADED,
    downloadTime: 100,
  });
});

it.each([false, true])(
  'does not count as downloaded what was deleted meanwhile (also when a file fails: %s)',
  async (fails) => {
    const list = fails ? [...files, { url: pool.addFile('x').replace('/x', '/none') }] : files;
    const { release } = holdAnswers(pool.demoSite);
    const download = CoreFilepool.downloadPackage(siteId, list, COMPONENT, 7);
    // Waits until the start is on record, as it would otherwise overwrite the deletion below with
    // DOWNLOADING.
    await expect.poll(() => CoreFilepool.getPackageStatus(siteId, COMPONENT, 7)).toBe(DOWNLOADING);
    // This makes DOWNLOADING the previous status. If a failing file restored it, the package would
    // seem to be loading for good.
    await CoreFilepool.storePackageStatus(siteId, NOT_DOWNLOADED, COMPONENT, 7);
    release();
    await Promise.allSettled([download]);
    expect(await CoreFilepool.getPackageStatus(siteId, COMPONENT, 7)).toBe(NOT_DOWNLOADED);
  },
);

// The last name enters a folder first and then goes up twice, so looking only at how a name begins
// would not stop it.
it.each(['../../evil', '..', 'a/../../evil'])('writes no file named %s outside of the package', async (filename) => {
  await expect(
    CoreFilepool.downloadPackage(siteId, [{ ...files[0], filename }], COMPONENT, 7, '', 'sites/x/package'),
  ).rejects.toThrow();
  await expect(CoreFile.getDirectorySize('sites/x')).rejects.toMatchObject({ code: 1 });
});

it('keeps what is known of a package', async () => {
  await expect(CoreFilepool.getPackageData(siteId, COMPONENT, 1)).rejects.toThrow();
  expect(await CoreFilepool.getPackageStatus(siteId, COMPONENT, 1)).toBe(NOT_DOWNLOADED);
  await CoreFilepool.storePackageStatus(siteId, DOWNLOADED, COMPONENT, 1, 'one');
  // The status is the same as before, so nothing is written or told: 'two' is dropped, and
  // DOWNLOADED is told only once before OUTDATED.
  await CoreFilepool.storePackageStatus(siteId, DOWNLOADED, COMPONENT, 1, 'two');
  await CoreFilepool.storePackageStatus(siteId, OUTDATED, COMPONENT, 1);
  expect(await CoreFilepool.getPackageData(siteId, COMPONENT, 1)).toMatchObject({
    status: OUTDATED,
    previous: DOWNLOADED,
    extra: 'one',
  });
  expect(await CoreFilepool.setPackagePreviousStatus(siteId, COMPONENT, 1)).toBe(DOWNLOADED);
  await CoreFilepool.clearAllPackagesStatus(siteId);
  expect(pool.told).toEqual([DOWNLOADED, OUTDATED, DOWNLOADED, NOT_DOWNLOADED]);
});

// The status with the highest rank wins, whatever the order: ranks 1, 0 and 3 in the second row
// give OUTDATED. For an empty list, reduce never calls the function and the result stays
// undefined.
it.each([
  [[], undefined],
  [[DOWNLOADED, NOT_DOWNLOADABLE, OUTDATED], OUTDATED],
  [[DOWNLOADED, DOWNLOADING, DOWNLOADED], DOWNLOADING],
  [[OUTDATED, DOWNLOADING], OUTDATED],
  [[NOT_DOWNLOADED, OUTDATED, DOWNLOADED], NOT_DOWNLOADED],
])('sums up the statuses %j', (statuses, result) => {
  expect(
    statuses.reduce<string | undefined>(
      (status, next) => CoreFilepool.determinePackagesStatus(status, next),
      undefined,
    ),
  ).toBe(result);
});
