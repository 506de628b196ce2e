/*
 * Runs the file pool against a demo site and checks what a caller can observe: the addresses it
 * answers, the content behind them, the events and the requests that reached the site. Each test
 * gets a new pool from usePool. To force a case, tests change the connection, the site's files or
 * the stored ones, and they poll where the pool goes on working after it has answered.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreFile, CoreFileProvider } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { playConnection } from '@/testing/demo-site';
import { COMPONENT, type PoolTest, read, usePool } from './testing';

let pool: PoolTest, siteId: string;
beforeEach(async () => {
  pool = await usePool();
  siteId = pool.siteId;
});

it('downloads a file once, and again when it has changed', async () => {
  const url = pool.addFile('a.txt', 'old');
  const download = (timemodified: number, ignoreStale = false): Promise<string> =>
    CoreFilepool.downloadUrl(siteId, `${url}#top`, ignoreStale, COMPONENT, 5, timemodified);
  expect(await read(await download(1))).toBe('old');
  expect(await download(1)).toMatch(/\/a_[\da-f]{32}\.txt#top$/);
  pool.addFile('a.txt', 'new');
  // Time 2 is newer than the stored 1, but ignoreStale accepts the old copy, and so does a call
  // without a connection. Only the last call downloads again, hence two pairs of events for five
  // calls.
  expect(await read(await download(2, true))).toBe('old');
  playConnection('none');
  expect(await read(await download(2))).toBe('old');
  playConnection('wifi');
  expect(await read(await download(2))).toBe('new');
  expect(pool.told).toEqual(['a: downloading', 'a: download', 'a: downloading', 'a: download']);
  // The link was made with the number 5 and is found by the text "5". The 3 bytes are those of
  // "new".
  expect(await CoreFilepool.getFilesSizeByComponent(siteId, COMPONENT, '5')).toBe(3);
});

it('shares a running download', async () => {
  const url = pool.addFile('a.txt');
  // Both calls start before either has finished. They share one request, but each gets the anchor
  // of its own address.
  const urls = await Promise.all([CoreFilepool.downloadUrl(siteId, url), CoreFilepool.downloadUrl(siteId, `${url}#x`)]);
  expect([pool.sent, urls[1] === `${urls[0]}#x`]).toEqual([['a.txt'], true]);
});

it('passes on a failure, and leaves nothing', async () => {
  pool.demoSite.breaksFiles = true;
  await expect(CoreFilepool.downloadUrl(siteId, pool.addFile('a.txt'), false, COMPONENT)).rejects.toThrow('connection');
  expect(pool.told).toEqual(['a: downloading', 'a: download failed']);
  expect(await CoreFile.getDirectorySize(CoreFile.getSiteFolder(siteId)).catch(() => 0)).toBe(0);
});

it('shows a file online first, then from the device', async () => {
  const url = pool.addFile('a.txt');
  const show = (): Promise<string> => CoreFilepool.getSrcByUrl(siteId, `${url}#x`, COMPONENT, 1);
  expect(await show()).toContain('demo.example');
  // The address was answered before the file was stored, so the test has to wait for the
  // background download.
  await expect.poll(() => pool.told).toContain('a: download');
  expect(await read(await show())).toBe('content of a.txt');

  await CoreFilepool.invalidateFileByUrl(siteId, url);
  // A stale copy is still shown while offline. With a connection, the online address is answered
  // again and a second download starts.
  playConnection('none');
  expect(await show()).toMatch(/_local.*#x$/);
  playConnection('wifi');
  expect(await show()).toContain('demo.example');
  await expect.poll(() => pool.told.filter((text) => text === 'a: download')).toHaveLength(2);
});

it('fetches a file again that was deleted behind its back', async () => {
  const url = pool.addFile('a.txt');
  const path = CoreFile.removeBasePath(await CoreFilepool.downloadUrl(siteId, url, false, COMPONENT));
  await CoreFile.removeFile(path);
  // The record outlives the deleted file. Asking for the address notices that, removes the record
  // and queues the file again; slice(2) skips the events of the first download.
  expect(await CoreFilepool.getUrlByUrl(siteId, url, COMPONENT)).toContain('demo.example');
  await expect.poll(() => CoreFile.getFileSize(path).catch(() => 0)).toBeGreaterThan(0);
  expect(pool.told.slice(2)).toEqual(['a: deleted', 'a: downloading', 'a: download']);
});

it('deletes a file of two activities once, when both are emptied together', async () => {
  const url = pool.addFile('a.txt');
  for (const id of [1, 2]) await CoreFilepool.downloadUrl(siteId, url, false, COMPONENT, id);
  // Both activities link to the same file, so removeFileById is called twice for it and has to
  // share the running deletion.
  const remove = vi.spyOn(TestBed.inject(CoreFileProvider), 'removeFile');
  await Promise.all([1, 2].map((id) => CoreFilepool.removeFilesByComponent(siteId, COMPONENT, id)));
  expect(remove).toHaveBeenCalledOnce();
});

it('finds and frees a file in the folder of its package', async () => {
  const url = pool.addFile('a.txt');
  const path = `${CoreFilepool.getFilepoolFolderPath(siteId)}/package/a.txt`;
  await CoreFilepool.downloadUrl(siteId, url, false, COMPONENT, 1, 0, undefined, path);
  expect(await CoreFilepool.getUrlByUrl(siteId, url, COMPONENT, 1)).toContain('/package/a.txt');
  // "content of a.txt" has 16 characters.
  expect(await CoreFilepool.getFilesSizeByComponent(siteId, COMPONENT, 1)).toBe(16);
  await CoreFilepool.removeFilesByComponent(siteId, COMPONENT, 1);
  await expect(CoreFile.getFile(path)).rejects.toMatchObject({ code: 1 });
  expect(await CoreFilepool.hasFileInPool(siteId, CoreFilepool.getFileIdByUrl(url))).toBeUndefined();
});

it('tells the state of a file', async () => {
  const url = pool.addFile('a.txt');
  const state = (timemodified?: number): Promise<string> => CoreFilepool.getFileStateByUrl(siteId, url, timemodified);
  expect(await state()).toBe(CoreConstants.NOT_DOWNLOADED);
  const download = CoreFilepool.downloadUrl(siteId, url);
  await expect.poll(() => state()).toBe(CoreConstants.DOWNLOADING);
  await download;
  // The file was downloaded without a time, so 9 counts as newer than what is stored.
  expect([await state(), await state(9)]).toEqual([CoreConstants.DOWNLOADED, CoreConstants.OUTDATED]);

  playConnection('none');
  // Offline, the entry waits in the queue and its promise stays pending, so awaiting it would
  // block the test. The queued file counts as downloading although a copy is stored.
  void CoreFilepool.addToQueueByUrl(siteId, url);
  await expect.poll(() => state()).toBe(CoreConstants.DOWNLOADING);
  expect(await CoreFilepool.getFileStateByUrl('unknown', url)).toBe(CoreConstants.NOT_DOWNLOADABLE);
});

it('marks files whose changes nobody tells', async () => {
  const [unknown, dated] = ['a.txt', 'b.txt'].map((name) => pool.addFile(name));
  await CoreFilepool.downloadUrl(siteId, unknown, false, COMPONENT, 1);
  // The time 7 makes changes of b.txt detectable, while a.txt has neither a revision nor a time.
  // That is why the default call below marks a.txt alone.
  await CoreFilepool.downloadUrl(siteId, dated, false, COMPONENT, 1, 7);
  const stale = async (): Promise<boolean[]> =>
    (await CoreFilepool.getFilesByComponent(siteId, COMPONENT, 1)).map((file) => !!file.stale);
  // No file is linked to the id 2, so nothing is marked, even though onlyUnknown is off.
  await CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, 2, false);
  expect(await stale()).toEqual([false, false]);
  await CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, 1);
  expect(await stale()).toEqual([true, false]);
  await CoreFilepool.invalidateAllFiles(siteId, false);
  expect(await stale()).toEqual([true, true]);

  await CoreFilepool.clearFilepool(siteId);
  expect(pool.told.slice(-2).sort()).toEqual(['a: deleted', 'b: deleted']);
  await expect(CoreFilepool.componentHasFiles(siteId, COMPONENT, 1)).rejects.toThrow("Component doesn't have files");
});

it.each([0, undefined, 'x-1'])('finds links of the component id %s', async (id) => {
  await CoreFilepool.downloadUrl(siteId, pool.addFile('a.txt'), false, COMPONENT, id);
  await CoreFilepool.componentHasFiles(siteId, COMPONENT, id);
  // 0 is stored as an empty text and has to come back as 0, while a missing id comes back as -1.
  // With || instead of ??, -1 would be expected for 0 too.
  expect((await CoreFilepool.getComponentFiles(siteId, COMPONENT, id)).map((link) => link.componentId)).toEqual([
    id ?? -1,
  ]);
});

// For the film, the limit includes 2097152 itself, but not one byte more. The other two have to be
// downloaded first even at 50 million bytes.
it.each([
  ['film.mp4', 2097152, true],
  ['film.mp4', 2097153, false],
  ['film.mp4', -1, false],
  ['text.pdf', 5e7, true],
  ['of-no-known.type', 5e7, true],
])('whether %s of %d bytes has to be downloaded before it opens: %s', async (name, size, expected) => {
  // The site only has the file x; the name and the size come from the table above.
  const url = pool.addFile('x').replace(/x$/, name);
  expect(await CoreFilepool.shouldDownloadFileBeforeOpen(url, size)).toBe(expected);
});

it('lists the files of HTML once', () => {
  const image = pool.addFile('a.png');
  const video = pool.addFile('v.mp4');
  const poster = pool.addFile('p.png');
  CorePluginFileDelegate.registerHandler({ name: 'x', isEnabled: async () => true });
  // The image occurs twice but is listed once. In an SVG, the href property of a link is an object
  // instead of a text, which the extraction has to cope with.
  const html = `<a href="${image}">x</a><img src="${image}"><video src="${video}" poster="${poster}"></video><a href="https://other.example">y</a>
    <svg><a href="https://other.example"><circle r="3"/></a></svg>`;
  expect(CoreFilepool.extractDownloadableFilesFromHtml(html)).toEqual([image, video, poster]);
});

it('makes a style sheet use local files', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  pool.addFile('i.png');
  const sheet = pool.addFile('s.css');
  const path = CoreFile.removeBasePath(await CoreFilepool.downloadUrl(siteId, sheet, false, COMPONENT));
  const code = `#grad { fill: url(#grad) } a { src: url(i.png) url( "i.png" ) url(x/i.png) url(data:x) url('none.png') } b { src: url(none.png) }`;
  const treated = await CoreFilepool.treatCSSCode(siteId, sheet, code, COMPONENT);
  // x/i.png and none.png don't exist on the site. The latter occurs twice but is warned about
  // once, which makes two warnings.
  expect(warn).toHaveBeenCalledTimes(2);
  const local = /url\((http[^)]*_local[^)]*)\)/.exec(treated)?.[1] ?? '';
  const online = sheet.replace('s.css', 'none.png');
  expect(await read(local)).toBe('content of i.png');
  // Anchors, data addresses, quotes and spaces are kept. Files that can't be fetched get their
  // full online address, resolved against that of the sheet.
  expect(treated).toBe(
    `#grad { fill: url(#grad) } a { src: url(${local}) url( "${local}" ) url(${sheet.replace('s.css', 'x/i.png')}) url(data:x) ` +
      `url('${online}') } b { src: url(${online}) }`,
  );
  // The stored sheet had other content before, so this shows that the treated code was written to
  // the device.
  expect(await CoreFile.readFile(path)).toBe(treated);
});
