/*
 * Runs the file helper against a demo site and its file pool, with mocks in place of the device's
 * file opener and of the question about the download size. Opening a file is judged from two
 * sides: `pool.sent` tells what was downloaded, and the calls of `opener.open` tell what was
 * shown. Each test in the group starts with a fresh pool and a file that has no copy yet. The
 * tests after the group check single helpers without a pool.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { FILE_OPENER } from '@/device';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { playConnection } from '@/testing/demo-site';
import { COMPONENT, type PoolTest, usePool } from './filepool/testing';

describe('opening a file of the site', () => {
  const opener = { open: vi.fn(), openWith: vi.fn(), openTab: vi.fn() };
  let pool: PoolTest, file: CoreWSFile, confirm: ReturnType<typeof vi.spyOn>;
  beforeEach(async () => {
    // Must come before the first `inject`, as Angular refuses overrides once the injector exists.
    TestBed.overrideProvider(FILE_OPENER, { useValue: opener });
    opener.open.mockReset();
    pool = await usePool();
    file = { fileurl: pool.addFile('a.txt'), filename: 'a.txt', filesize: 16, timemodified: 5 };
    confirm = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'confirmDownloadSize').mockResolvedValue();
  });
  // Reads `file` at each call, so a test can raise `timemodified` between two calls to make the
  // copy outdated.
  const open = (): Promise<void> => CoreFileHelper.downloadAndOpenFile(file, COMPONENT, 1);

  it('downloads it first, once', async () => {
    await open();
    await open();
    expect(opener.open).toHaveBeenLastCalledWith(expect.stringMatching(/_local.*\.txt$/), 'text/plain', undefined);
    // The second call finds an up-to-date copy, so it neither asks nor downloads again.
    expect([pool.sent, confirm.mock.calls]).toEqual([['a.txt'], [[{ size: 16, total: true }]]]);
    // Offline, an outdated copy still counts as downloaded: `mustDownload` is false, no network
    // error is thrown, and the old file is opened.
    playConnection('none');
    file.timemodified = 6;
    await open();
    expect(opener.open).toHaveBeenCalledTimes(3);
  });

  it('has its tab opened before the download, as long as the tap counts', async () => {
    const tab = { show: vi.fn(), close: vi.fn() };
    // Gives a tab only while nothing has been sent. If the helper asked for it after the download,
    // it would get undefined, and the next expectation would fail.
    opener.openTab.mockImplementation(() => (pool.sent.length ? undefined : tab));
    await open();
    expect(opener.open).toHaveBeenLastCalledWith(expect.anything(), 'text/plain', tab);
    expect(tab.close).toHaveBeenCalledOnce(); // the tab is empty, so it is closed again
  });

  it('opens the old copy when the line is too bad for the new one', async () => {
    await open();
    file.timemodified = 6;
    // The connection isn't set to "none" here, so the download is tried, and the old copy is used
    // only because that fails.
    pool.demoSite.offline = true;
    await open();
    expect(opener.open).toHaveBeenCalledTimes(2);
  });

  it('keeps it for the next time when the user has not waited for it', async () => {
    // The signal is aborted from the start, yet the file is still downloaded; only the opening is
    // rejected.
    const options = { abort: AbortSignal.abort() };
    await expect(
      CoreFileHelper.downloadAndOpenFile(file, COMPONENT, 1, undefined, undefined, undefined, options),
    ).rejects.toBeInstanceOf(CoreCanceledError);
    expect([opener.open.mock.calls, pool.sent]).toEqual([[], ['a.txt']]);
    await open();
    expect([opener.open.mock.calls.length, pool.sent]).toEqual([1, ['a.txt']]);
  });

  it('opens nothing when the user declines or the device is offline', async () => {
    confirm.mockRejectedValueOnce(new Error('canceled'));
    await expect(open()).rejects.toThrow('canceled');
    playConnection('none');
    // The declined download has left no copy, so being offline is now an error, thrown before any
    // question.
    await expect(open()).rejects.toMatchObject({ name: 'CoreNetworkError' });
    expect([opener.open.mock.calls, pool.sent]).toEqual([[], []]);
  });

  it('opens it online where the site forbids downloads, without the token', async () => {
    vi.spyOn(pool.site, 'canDownloadFiles').mockReturnValue(false);
    const options = { abort: AbortSignal.abort() };
    await expect(
      CoreFileHelper.downloadAndOpenFile(file, COMPONENT, 1, undefined, undefined, undefined, options),
    ).rejects.toBeInstanceOf(CoreCanceledError);
    expect(opener.open).not.toHaveBeenCalled();
    await open();
    // Compares the whole address, so a token left in its parameters would fail the test.
    expect(opener.open.mock.lastCall?.[0]).toBe(`${pool.site.getURL()}/pluginfile.php/9/mod_test/content/0/a.txt`);
  });

  it('adds up sizes of both kinds of files', async () => {
    // 16 from the record, 0 for the one without a size and 3 from the metadata of the written file
    // make 19.
    expect(await CoreFileHelper.getTotalFilesSize([file, {}, await CoreFile.writeFile('tmp/x', '123')])).toBe(19);
  });
});

// The extension is taken from `filename` or else `name`, in any case of letters. Archives are
// refused even if their type is known.
it.each([
  [{ filename: 'a.docx' }, true],
  [{ name: 'a.MP3' }, true],
  [{ filename: 'a.zip' }, false],
  [{ filename: 'a.sb9' }, false],
  [{ filename: 'a' }, false],
])('tells whether %j opens', (file, opens) => expect(CoreFileHelper.isOpenableInApp(file)).toBe(opens));

it('asks before a file that may not open', async () => {
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  await CoreFileHelper.showConfirmOpenUnsupportedFile(false, { filename: 'a.sb9' });
  expect(ask.mock.lastCall?.[0]).toContain('.sb9');
});

it('reads records of files', () => {
  expect([{ fileurl: 'a', url: 'b' }, { url: 'b' }].map((file) => CoreFileHelper.getFileUrl(file))).toEqual(['a', 'b']);
  // A `filepath` that doesn't end with "/" includes the name. "/" is only a folder, so the name
  // comes from the address, without parameters and with "%20" decoded. With neither, the empty
  // name becomes undefined.
  expect(
    [{ filepath: '/x/a b.txt' }, { filepath: '/', fileurl: 'https://s.example/x/a%20b.txt?token=1' }, {}].map((file) =>
      CoreFileHelper.getFilenameFromPath(file),
    ),
  ).toEqual(['a b.txt', 'a b.txt', undefined]);
  expect(
    [CoreConstants.OUTDATED, CoreConstants.DOWNLOADING].map((status) => CoreFileHelper.isStateDownloaded(status)),
  ).toEqual([true, false]);
  // Neither record has a `mimetype`, so the extension decides; being external isn't enough.
  expect(CoreFileHelper.shouldOpenInBrowser({ isexternalfile: true, filename: 'x.gdoc' })).toBe(true);
  expect(CoreFileHelper.shouldOpenInBrowser({ isexternalfile: true, filename: 'x.pdf' })).toBe(false);
});
