/*
 * Runs real downloads from a file pool with one registered handler, to show where the delegate
 * steps in: before a download, after it, on deletion and when sizes are added up. The handler
 * object is shared by the tests. Before each test, its answer about downloading is set back to
 * yes, it is registered, and an event makes the delegate look for enabled handlers. The tests have
 * to wait for that, as a handler that isn't enabled yet would be passed over.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CorePluginFileDelegate, type CorePluginFileHandler } from '@/core/services/plugin-file-delegate';
import { CoreEvents } from '@/core/singletons/events';
import { COMPONENT, type PoolTest, read, usePool } from './filepool/testing';

let pool: PoolTest;
const handler = {
  name: 'Exported',
  isEnabled: async () => true,
  // Matches both the requested file and its replacement, so the handler also gets the calls for
  // a.export.txt itself.
  shouldHandleFile: (file) => /\.(h5p|export\.txt)$/.test(file.fileurl ?? ''),
  isFileDownloadable: vi.fn(),
  // The time 8 is found again in the stored record, which shows that the pool keeps the data of
  // the replacement.
  getDownloadableFile: async (file) => ({ fileurl: file.fileurl!.replace('.h5p', '.export.txt'), timemodified: 8 }),
  getFileSize: async () => 500,
  getDownloadableFilesFromHTML: () => ['found'],
  treatDownloadedFile: vi.fn(),
  fileDeleted: vi.fn(),
} satisfies CorePluginFileHandler;

beforeEach(async () => {
  pool = await usePool();
  handler.isFileDownloadable.mockReset().mockResolvedValue({ downloadable: true });
  CorePluginFileDelegate.registerHandler(handler);
  // after this event, the delegate finds its enabled handlers
  CoreEvents.trigger(CoreEvents.SITE_UPDATED, pool.site.getInfo()!, pool.siteId);
  // The event doesn't return a promise for the delegate's work, so the result is polled.
  await expect.poll(() => CorePluginFileDelegate.hasHandler('Exported', true)).toBe(true);
});

it('has another file downloaded', async () => {
  pool.addFile('a.export.txt', 'exported');
  const url = pool.addFile('a.h5p');
  expect(await read(await CoreFilepool.downloadUrl(pool.siteId, url, false, COMPONENT, 1))).toBe('exported');
  expect(await CoreFilepool.getFilesByComponent(pool.siteId, COMPONENT, 1)).toMatchObject([{ timemodified: 8 }]);
  handler.isFileDownloadable.mockResolvedValue({ downloadable: false, reason: 'Not offline' });
  await expect(CoreFilepool.downloadUrl(pool.siteId, url)).rejects.toThrow('Not offline');
  expect(await CoreFilepool.getFileStateByUrl(pool.siteId, url)).toBe(CoreConstants.NOT_DOWNLOADABLE);
});

it('has another file sent again, which needn’t be as large', async () => {
  pool.addFile('a.export.txt', 'exported');
  // The 500 bytes are stated for a.h5p, but the download brings the 8 bytes of "exported".
  const file = { fileurl: pool.addFile('a.h5p'), filename: 'a.h5p', filesize: 500, timemodified: 8 };
  expect(await CoreFileUploader.uploadOrReuploadFile(file)).toBeGreaterThan(0);
});

it('forgets a file that its handler could not process', async () => {
  const url = pool.addFile('a.export.txt');
  // Fails once, so the second download below succeeds and leaves a file to remove.
  handler.treatDownloadedFile.mockRejectedValueOnce(new Error('Damaged'));
  await expect(CoreFilepool.downloadUrl(pool.siteId, url)).rejects.toThrow('Damaged');
  expect(await CoreFile.getDirectorySize(CoreFilepool.getFilepoolFolderPath(pool.siteId))).toBe(0);
  await CoreFilepool.downloadUrl(pool.siteId, url);
  await CoreFilepool.removeFileByUrl(pool.siteId, url);
  expect(handler.fileDeleted).toHaveBeenCalledWith(url, expect.stringContaining('/filepool/a.export_'), pool.siteId);
});

it('adds up what will be downloaded', async () => {
  const exported = { fileurl: pool.addFile('a.h5p'), filesize: 3 };
  const plain = { url: pool.addFile('b.txt'), filesize: 20 };
  // The handler's 500 replaces the stated 3, and 500 + 20 = 520.
  expect(await CorePluginFileDelegate.getFilesDownloadSize([exported, plain])).toEqual({ size: 520, total: true });
  // No handler takes "x" and it has no size, so it adds 0 and the total is incomplete.
  expect(await CorePluginFileDelegate.getFilesDownloadSize([plain, { url: 'x' }])).toEqual({ size: 20, total: false });
  handler.isFileDownloadable.mockResolvedValue({ downloadable: false });
  // A file that won't be downloaded counts as a known 0, so the total stays complete.
  expect(await CorePluginFileDelegate.getFilesDownloadSize([exported, plain])).toEqual({ size: 20, total: true });
  expect(CorePluginFileDelegate.getDownloadableFilesFromHTML(document.createElement('p'))).toEqual(['found']);
});
