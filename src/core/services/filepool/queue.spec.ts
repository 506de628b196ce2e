/*
 * Checks the download queue from outside, through CoreFilepool. Tests that need files to stay in
 * the queue go offline with playConnection, then switch to wifi and call checkQueueProcessing to
 * start the transfers. Stopped transfers are played by replacing downloadFile. The names of
 * fetched files are expected in pool.sent, in order, and texts about their state in pool.told.
 * Later tests compare files fetched because a page shows them with files that somebody asked for,
 * where fewer limits apply.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { TransferError, TransferErrorCode } from '@/device/files/file-store';
import { CoreFileProvider } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreUtils } from '@/core/services/utils';
import { CoreWSProvider } from '@/core/services/ws';
import { playConnection } from '@/testing/demo-site';
import { COMPONENT, type PoolTest, usePool } from './testing';

let pool: PoolTest, siteId: string;
beforeEach(async () => {
  pool = await usePool();
  siteId = pool.siteId;
});

const isQueued = (url: string): Promise<boolean> => CoreFilepool.isFileDownloadingByUrl(siteId, url);

it('downloads one file after the other', async () => {
  const urls = ['a.txt', 'b.txt', 'c.txt'].map((name) => pool.addFile(name));
  playConnection('none');
  const [a, b, c] = urls.map((url, index) =>
    CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT, 1, 0, undefined, undefined, index === 2 ? 1 : 0),
  );
  await expect.poll(() => isQueued(urls[2])).toBe(true);
  expect(pool.sent).toEqual([]);

  playConnection('wifi');
  CoreFilepool.checkQueueProcessing();
  // The second call must not start another run beside the first: each file is sent just once.
  CoreFilepool.checkQueueProcessing();
  await Promise.all([a, b, c]);
  // c.txt has priority 1 and overtakes the other two, which have 0 and keep the order in which
  // they were added.
  expect(pool.sent).toEqual(['c.txt', 'a.txt', 'b.txt']);
  expect(pool.told.slice(3)).toEqual(['c: download', 'a: download', 'b: download']);
  expect(await isQueued(urls[0])).toBe(false);
});

it('keeps one row for a file that several want', async () => {
  const url = pool.addFile('a.txt');
  playConnection('none');
  // The ids 1 and '1' mean the same link, so three requests share one row and leave two links.
  const all = [1, '1', 2].map((id) => CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT, id));
  await expect.poll(() => pool.told).toHaveLength(1);
  playConnection('wifi');
  CoreFilepool.checkQueueProcessing();
  await Promise.all(all);
  expect(pool.sent).toEqual(['a.txt']);
  expect(
    (await CoreFilepool.getFileLinks(siteId, CoreFilepool.getFileIdByUrl(url))).map((link) => link.componentId).sort(),
  ).toEqual([1, 2]);
});

it('stores no token', async () => {
  const url = pool.addFile('a.txt');
  const fileId = CoreFilepool.getFileIdByUrl(url);
  // Offline, the row stays in the queue long enough to be looked at.
  playConnection('none');
  const stored = CoreFilepool.addToQueueByUrl(siteId, `${url}?token=${pool.site.getToken()}`);
  await expect.poll(() => isQueued(url)).toBe(true);
  expect((await CoreFilepool.hasFileInQueue(siteId, fileId)).url).toBe(url);
  playConnection('wifi');
  CoreFilepool.checkQueueProcessing();
  await stored;
  expect((await CoreFilepool.hasFileInPool(siteId, fileId))?.url).toBe(url);
});

it('skips what is there, but not what is elsewhere or external', async () => {
  const url = pool.addFile('a.txt');
  const queue = (path?: string, isexternalfile = false): Promise<void> =>
    CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT, 1, 0, path, undefined, 0, { isexternalfile });
  await queue();
  pool.told.length = 0;
  await queue();
  // The second request still tells 'a: downloading' but fetches nothing: the one a.txt comes from
  // the first request.
  expect([pool.sent, pool.told]).toEqual([['a.txt'], ['a: downloading']]);
  // A different path needs its own transfer, and so does the external flag below, which makes
  // three in all.
  await queue(`sites/${siteId}/filepool/package/a.txt`);
  await queue(undefined, true);
  expect(pool.sent).toHaveLength(3);
});

it('drops a file that fails, and goes on', async () => {
  const good = pool.addFile('good.txt');
  const bad = good.replace('good', 'bad');
  const [failed, stored] = await Promise.allSettled(
    [bad, good].map((url) => CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT)),
  );
  expect([failed.status, stored.status]).toEqual(['rejected', 'fulfilled']);
  expect(pool.told).toContain('bad: download failed');
  // Unlike a stopped transfer, a failed one leaves the queue. It would otherwise stay in front and
  // hold up the rest.
  expect(await isQueued(bad)).toBe(false);
});

it('keeps a file whose transfer was stopped, and tries it again', async () => {
  const url = pool.addFile('a.txt');
  const other = pool.addFile('b.txt');
  const download = vi.spyOn(TestBed.inject(CoreWSProvider), 'downloadFile').mockImplementationOnce(async (address) => {
    throw new TransferError(TransferErrorCode.ABORTED, address, 'Stopped');
  });
  const later = [
    CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT),
    CoreFilepool.addToQueueByUrl(siteId, other, COMPONENT),
  ];
  await expect(later[0]).rejects.toThrow();
  // Nothing was sent, so b.txt has not been fetched either: after a stopped transfer the queue
  // rests until it is checked again.
  expect([await isQueued(url), pool.sent]).toEqual([true, []]);
  CoreFilepool.checkQueueProcessing();
  await later[1];
  // Three calls: the stopped one for a.txt, its second try, and b.txt.
  expect([download.mock.calls.length, pool.sent]).toEqual([3, ['a.txt', 'b.txt']]);
});

it('does so at once when somebody asks for the file again', async () => {
  const url = pool.addFile('a.txt');
  vi.spyOn(TestBed.inject(CoreWSProvider), 'downloadFile').mockImplementationOnce(async (address) => {
    throw new TransferError(TransferErrorCode.ABORTED, address, 'Stopped');
  });
  await expect(CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT)).rejects.toThrow();
  // Asking again is enough to start the file that is still queued, without checkQueueProcessing.
  await CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT);
  expect(pool.sent).toEqual(['a.txt']);
});

it('says when the device is full', async () => {
  vi.spyOn(TestBed.inject(CoreWSProvider), 'downloadFile').mockImplementationOnce(async (address) => {
    // EDQUOT is the system's code for an exceeded quota.
    throw new TransferError(TransferErrorCode.FILE, address, 'Full', 'EDQUOT');
  });
  await expect(CoreFilepool.addToQueueByUrl(siteId, pool.addFile('a.txt'))).rejects.toThrow('space');
});

// Size in MB, connection, whether unknown sizes are accepted, and the outcome. A size of 0 stands
// for unknown and is fetched only if the caller accepts that, and not over cellular. Of the known
// sizes, 3 MB passes on wifi only, and 25 MB is too much even there.
it.each([
  [3, 'wifi', false, true],
  [3, 'cellular', false, false],
  [25, 'wifi', false, false],
  [0, 'wifi', false, false],
  [0, 'wifi', true, true],
  [0, 'cellular', true, false],
] as const)(
  'of %d MB on %s (unknown sizes: %s), fetches what a page shows: %s',
  async (size, connection, unknown, isFetched) => {
    const url = pool.addFile('a.txt');
    playConnection(connection);
    vi.spyOn(TestBed.inject(CoreWSProvider), 'getRemoteFileSize').mockResolvedValue(size * 1048576);
    await CoreFilepool.addToQueueIfNeeded(siteId, url, COMPONENT, 1, 0, true, unknown);
    expect(pool.sent).toEqual(isFetched ? ['a.txt'] : []);
  },
);

it('leaves room for the work of the user', async () => {
  const url = pool.addFile('a.txt');
  vi.spyOn(TestBed.inject(CoreWSProvider), 'getRemoteFileSize').mockResolvedValue(100);
  // The 100 bytes would easily fit, yet a file for a page is refused when so little space is left.
  // A direct request for the same file goes ahead.
  vi.spyOn(TestBed.inject(CoreFileProvider), 'calculateFreeSpace').mockResolvedValue(100_000_000);
  await expect(CoreFilepool.addToQueueIfNeeded(siteId, url, COMPONENT)).rejects.toThrow();
  await CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT);
  expect(pool.sent).toEqual(['a.txt']);
});

it.each(['afterwards', 'meanwhile'])(
  'stops a file that a page shows when it is larger than the server has said, unless somebody asks for it %s',
  async (time) => {
    const url = pool.addFile('a.txt');
    const files = TestBed.inject(CoreWSProvider);
    // Bound before the spy takes its place, as the replacement below calls the real method.
    const download = files.downloadFile.bind(files);
    let asked: Promise<void> | undefined;
    const ask = (): Promise<void> => (asked ??= CoreFilepool.addToQueueByUrl(siteId, url, COMPONENT));
    vi.spyOn(files, 'getRemoteFileSize').mockResolvedValue(100);
    vi.spyOn(files, 'downloadFile').mockImplementation(async (address, path, addExtension, onProgress, abort) => {
      // Not awaited, as the request waits for this very transfer and both would hang.
      if (time === 'meanwhile') void ask();
      // Leaves time for that request to be registered before the progress is reported.
      await CoreUtils.wait(20);
      // Far more than the 100 bytes announced. If only a page wants the file, abort has to be set
      // by the time this call returns, as it is read right after.
      onProgress?.({ loaded: 30_000_000 });
      if (abort?.aborted) throw new TransferError(TransferErrorCode.ABORTED, address, 'Stopped');
      return download(address, path, addExtension);
    });
    const shown = CoreFilepool.addToQueueIfNeeded(siteId, url, COMPONENT);
    if (time === 'afterwards') {
      await expect(shown).rejects.toThrow();
      // This stop takes the file out of the queue, unlike those above, so it is not fetched until
      // somebody asks.
      expect([await isQueued(url), pool.sent]).toEqual([false, []]);
    }
    await ask();
    expect(pool.sent).toEqual(['a.txt']);
  },
);

it('refuses where the site forbids downloads', async () => {
  // Even a direct request is refused then.
  vi.spyOn(pool.site, 'canDownloadFiles').mockReturnValue(false);
  await expect(CoreFilepool.addToQueueByUrl(siteId, pool.addFile('a.txt'))).rejects.toThrow('switched off');
});
