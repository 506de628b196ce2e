/*
 * Runs the uploader's helper against a logged-in demo site, with the device's file chooser, camera
 * and video recorder replaced by mocks. The confirmation and error dialogs are spied on too, so a
 * test decides what the user answers and reads back what the user was told. The suites follow a
 * file on its way: a source is tapped, the file is copied or moved to `tmp`, its type and size are
 * checked, and it is uploaded, tried again or given up. Files are written through `CoreFile`, so
 * several results are checked by what is left in the folders.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreCaptureError } from '@/core/classes/errors/capture-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CAMERA, type ConnectionType, FILE_CHOOSER, MEDIA_CAPTURE } from '@/device';
import { type DeviceProfile, playDevice } from '@/device/profile';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import type { CoreFileUploaderHandlerData, CoreFileUploaderHandlerResult } from '../types';
import { CoreFileUploaderDelegateService } from './fileuploader-delegate';
import { CoreFileUploaderHelper } from './fileuploader-helper';

/**
 * The same number of bytes as `LIMITED_SIZE_WARNING`. So 2 * MB is above the limit for mobile data
 * but below `WIFI_SIZE_WARNING` (10485760), and 12 * MB is above both.
 */
const MB = 1048576;
const namesIn = async (folder: string): Promise<string[]> =>
  (await CoreFile.getDirectoryContents(folder)).map(({ name }) => name).sort();

/**
 * These mocks are shared by all tests of the file, so a suite or test sets the answer it needs
 * before it uses one.
 */
const chooseFile = vi.fn();
const getPicture = vi.fn();
const captureVideo = vi.fn();
let site: CoreSite, confirm: ReturnType<typeof vi.fn>, showError: ReturnType<typeof vi.fn>;
beforeEach(async () => {
  // Providers can be overridden only until the injector of the test module exists, so this has to
  // come before the first `TestBed.inject`.
  TestBed.overrideProvider(FILE_CHOOSER, { useValue: { getFile: chooseFile } });
  TestBed.overrideProvider(CAMERA, { useValue: { getPicture } });
  TestBed.overrideProvider(MEDIA_CAPTURE, { useValue: { captureVideo } });
  ({ site } = await useLoggedInSite());
  // By default the user agrees to whatever is asked. A test in which the user refuses makes this
  // reject with a `CoreCanceledError`.
  confirm = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
});

describe('the sheet of sources', () => {
  // `button` searches the whole document, so a sheet left over from one test would be found and
  // tapped by the next.
  afterEach(() => document.querySelectorAll('ion-action-sheet').forEach((sheet) => sheet.remove()));

  const action = vi.fn<() => Promise<CoreFileUploaderHandlerResult>>();
  beforeEach(() => {
    // Also drops answers that were queued with `mockRejectedValueOnce`, and sets the number of
    // calls back to 0, which the tests count from.
    action.mockReset();
    const data: CoreFileUploaderHandlerData = {
      title: 'core.fileuploader.camera',
      class: 'test-source',
      icon: 'camera',
      action,
    };
    // With this as the only handler, the sheet has a single source, and `.test-source` finds
    // exactly that button.
    vi.spyOn(TestBed.inject(CoreFileUploaderDelegateService), 'getHandlers').mockReturnValue([
      { ...data, priority: 0 },
    ]);
  });

  // `expect.fail()` throws, which makes `waitFor` look again until the button is there. Sheets
  // with `overlay-hidden` are in the document but not shown yet, so they are passed over.
  const button = (selector = '.test-source'): Promise<HTMLElement> =>
    vi.waitFor(
      () => document.querySelector<HTMLElement>(`ion-action-sheet:not(.overlay-hidden) ${selector}`) ?? expect.fail(),
    );

  it('stays open until a source has delivered', async () => {
    const file = await CoreFile.writeFile('shared/a.txt', 'a');
    const choice = CoreFileUploaderHelper.selectFile(-1, true);
    // The first tap ends in a real error and the second one in a cancellation. Neither may end the
    // selection; the third tap delivers the file.
    action.mockRejectedValueOnce(new Error('broken')).mockRejectedValueOnce(new CoreCanceledError());
    action.mockResolvedValue({ treated: false, path: 'shared/a.txt' });
    for (const calls of [1, 2, 3]) {
      // A tap that comes too early has no effect, so the tap is repeated together with the check
      // until the action has run once more.
      await vi.waitFor(async () => {
        (await button()).click();
        expect(action).toHaveBeenCalledTimes(calls);
      });
    }
    // With `treated: false`, the source only names a file, and the helper still has to copy it to
    // the temporary folder.
    expect(await choice).toMatchObject({ fullPath: 'tmp/a.txt' });
    // The first 1 is the number of error messages: "broken" was shown, the cancellation was not.
    // The second 1 is the size of the original in `shared`, which is still there because it was
    // copied, not moved.
    expect([showError.mock.calls.length, await CoreFile.getFileSize(file.fullPath)]).toEqual([1, 1]);
    await vi.waitFor(() => expect(document.querySelector('ion-action-sheet')).toBeNull());
  });

  it('asks for a connection where that matters', async () => {
    const choice = CoreFileUploaderHelper.selectAndUploadFile();
    // The connection goes before the sheet is there. The sheet opens nevertheless, as the
    // connection matters only once a source is tapped.
    playConnection('none');
    expect(document.querySelector('ion-action-sheet')).toBeNull();
    (await button()).click();
    // There is no waiting between the tap and this check, so the refusal has to come during the
    // tap itself.
    expect(showError).toHaveBeenCalledWith('core.fileuploader.errormustbeonlinetoupload', true);
    // The source was never started, and the sheet is still open with its default title, so the
    // user can try again once there is a connection.
    expect([action.mock.calls, (await button('.action-sheet-title')).textContent]).toEqual([[], 'Upload a file']);
    (await button('.action-sheet-cancel')).click();
    await expect(choice).rejects.toBeInstanceOf(CoreCanceledError);
  });

  it('gives way to the next one', async () => {
    const first = CoreFileUploaderHelper.selectFile();
    const second = CoreFileUploaderHelper.selectFile();
    await expect(first).rejects.toBeInstanceOf(CoreCanceledError);
    // The handler is attached before the sheet is closed. If it came after the loop below, the
    // promise could reject while nobody listens, and the run would report an unhandled rejection.
    const closed = expect(second).rejects.toBeInstanceOf(CoreCanceledError);
    // Without this wait, the loop below could find no sheet because none has opened yet, and would
    // end at once.
    await button();
    // a sheet takes no taps while it is opening, and the first one may still be closing
    await vi.waitFor(() => {
      document.querySelectorAll<HTMLElement>('ion-action-sheet ion-backdrop').forEach((backdrop) => backdrop.click());
      expect(document.querySelector('ion-action-sheet')).toBeNull();
    });
    await closed;
  });
});

describe('uploading', () => {
  let file: FileEntry;
  beforeEach(async () => {
    file = await CoreFile.writeFile('tmp/photo.jpg', 'photo');
  });

  it('is tried again as often as the user wants', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    // Only two failures are queued. The third call goes through to the real method, so the demo
    // site stores the file and the result has a real `itemid`.
    const upload = vi
      .spyOn(site, 'uploadFile')
      .mockRejectedValueOnce(new Error('first'))
      .mockRejectedValueOnce(new Error('second'));
    const result = await CoreFileUploaderHelper.uploadFile(file.toURL(), -1, true, { fileName: 'photo.jpg' });
    expect(result).toMatchObject({ filename: 'photo.jpg', itemid: expect.any(Number) });
    // Three uploads and two questions: the user is asked after each failure, with the message of
    // that failure, and not after the success.
    expect([upload.mock.calls.length, confirm.mock.calls]).toEqual([
      3,
      [
        ['first', 'Error', 'Retry'],
        ['second', 'Error', 'Retry'],
      ],
    ]);
  });

  it('can be cancelled', async () => {
    vi.spyOn(site, 'uploadFile').mockImplementation(
      (_, __, ___, abort) =>
        new Promise((___, reject) => {
          // This upload ends only through the signal, and with an ordinary error. The
          // `CoreCanceledError` expected below must therefore be made by the helper.
          abort!.addEventListener('abort', () => reject(new Error('Aborted')));
        }),
    );
    const upload = CoreFileUploaderHelper.uploadGenericFile(file.toURL(), 'photo.jpg', undefined, true);
    const cancel = await vi.waitFor(
      () => document.querySelector<HTMLElement>('ion-loading ion-button') ?? expect.fail(),
    );
    expect(cancel.textContent).toBe('Cancel');
    cancel.click();
    await expect(upload).rejects.toBeInstanceOf(CoreCanceledError);
    // An upload that the user has stopped must not lead to the question whether to retry, although
    // the site's method did reject.
    expect(confirm).not.toHaveBeenCalled();
    // `CoreFileUploader.uploadFile` deletes a file only after a success. Here the upload was given
    // up, so the helper's side has to remove the file, which may take a little longer than the
    // rejection.
    await vi.waitFor(async () => expect(await namesIn('tmp')).toEqual([]));
  });

  it('ends when the user gives up, and a picture taken for it goes', async () => {
    playConnection('none');
    confirm.mockRejectedValue(new CoreCanceledError());
    const upload = CoreFileUploaderHelper.uploadGenericFile(file.toURL(), 'photo.jpg', undefined, true);
    await expect(upload).rejects.toBeInstanceOf(CoreCanceledError);
    // Being offline is handled like a failed upload: the user can retry, and the promise rejects
    // only when that is declined.
    expect(confirm.mock.lastCall?.[0]).toBe('You have to be online to upload files.');
    await vi.waitFor(async () => expect(await namesIn('tmp')).toEqual([]));
  });

  // 12 MB is asked about even on wifi, 2 MB only on mobile data. 102400 bytes are below both
  // limits, so the question comes from `always` and names no size. An unknown size (-1) is asked
  // about too, while 0 bytes pass without a question, even offline and with `always`.
  it.each<[number, ConnectionType, boolean, string | undefined]>([
    [12 * MB, 'wifi', false, 'You are about to upload 12 MB.'],
    [2 * MB, 'wifi', false, undefined],
    [2 * MB, 'cellular', false, 'You are about to upload 2 MB.'],
    [102400, 'cellular', true, 'Are you sure?'],
    [-1, 'wifi', false, 'The size of this upload is not known.'],
    [0, 'none', true, undefined],
  ])('asks before %d bytes over %s (always: %s)', async (size, connection, always, question) => {
    playConnection(connection);
    await CoreFileUploaderHelper.confirmUploadFile(size, always);
    expect(confirm.mock.calls).toEqual(question ? [[expect.stringContaining(question)]] : []);
  });

  it('shows how far it is', () => {
    const modal = { updateText: vi.fn() };
    for (const progress of [
      undefined,
      { loaded: 5 },
      { loaded: 5, total: 0 },
      { loaded: 512, total: 1024 },
      { loaded: 9, total: 8 },
    ]) {
      CoreFileUploaderHelper.showProgressModal(modal as never, 'core.fileuploader.uploadingperc', progress);
    }
    // Five reports give two texts. Without a total, or with a total of 0, no percentage can be
    // calculated and the text stays. 512 of 1024 gives 50.0%, and 9 of 8 would be 112.5%, so it is
    // capped at 100.0%.
    expect(modal.updateText.mock.calls).toEqual([['Uploading: 50.0%'], ['Uploading: 100.0%']]);
  });
});

describe('a file of another app', () => {
  beforeEach(async () => {
    const uri = (await CoreFile.writeFile('tmp/picked/x', 'pdf')).toURL();
    chooseFile.mockResolvedValue({ name: 'File', uri, mediaType: 'application/pdf' });
  });

  it('gets a name, and never leaves the temporary folder', async () => {
    // The chooser gave the name "File", which has no extension. The result takes "x" from the end
    // of the address and "pdf" from the media type.
    expect(await CoreFileUploaderHelper.chooseAndUploadFile(-1)).toMatchObject({ fullPath: 'tmp/x.pdf' });
    // Decoded, the address ends in `../../sites\a b.txt`. The name has to be cut after decoding,
    // and at backslashes as well, or parts of a path would stay in it.
    const chosen = { uri: 'content://docs/..%2F..%2Fsites%5Ca%20b.txt', mediaType: '' };
    expect(CoreFileUploaderHelper.getChosenFileNameFromPath(chosen)).toBe('a b.txt');
    const copy = await CoreFileUploaderHelper.copyAndUploadFile(new File(['x'], 'x'), false, '../../sites/a.txt');
    expect(copy).toMatchObject({ fullPath: 'tmp/a.txt' });
  });

  it('has to be of the right type', async () => {
    await expect(CoreFileUploaderHelper.chooseAndUploadFile(-1, false, false, ['image/png'])).rejects.toThrow(
      'not accepted here: pdf',
    );
    // The chooser answers undefined when no file was chosen, which counts as a cancellation and
    // not as an error.
    chooseFile.mockResolvedValue(undefined);
    await expect(CoreFileUploaderHelper.chooseAndUploadFile()).rejects.toBeInstanceOf(CoreCanceledError);
  });

  // The file has 3 bytes, so a maximum of 2 refuses it and -1 never does. A maximum of 0 refuses
  // it only when nothing is uploaded.
  it.each<['choose' | 'pick', number | undefined, boolean, boolean]>([
    ['choose', 0, true, true],
    ['choose', 0, false, false],
    ['choose', undefined, false, true],
    ['choose', -1, false, true],
    ['choose', 2, true, false],
    ['pick', 0, true, true],
    ['pick', 2, false, false],
    ['pick', -1, false, true],
    ['pick', undefined, true, true],
  ])('that one %ss, with a maximum of %s (upload: %s), fits: %s', async (way, maxSize, upload, fits) => {
    site.getInfo()!.usermaxuploadfilesize = 10;
    const result =
      way === 'choose'
        ? CoreFileUploaderHelper.chooseAndUploadFile(maxSize, upload)
        : CoreFileUploaderHelper.uploadFileObject(new File(['pdf'], 'x.pdf'), maxSize, upload);
    // `\d` matches a single digit, so the message has to name the maximum of the caller (0 or 2)
    // and not the 10 bytes of the site.
    if (fits) await result;
    else await expect(result).rejects.toThrow(/“x.pdf” is too large. The maximum size is \d bytes/);
  });
});

describe('pictures and recordings', () => {
  beforeEach(() => {
    // Writes a new file at each call, because the helper moves the picture away from where the
    // camera has put it.
    getPicture.mockImplementation(async () => (await CoreFile.writeFile('tmp/1/picture.jpg', 'x')).toURL());
  });

  it.each<[DeviceProfile, string[] | undefined, number | undefined]>([
    ['android', undefined, undefined],
    ['ios', undefined, 2],
    ['android', ['video/mp4'], 1],
    ['android', ['image/png', 'text/plain'], 0],
  ])('the albums on %s offer for %j the media %s', async (device, types, media) => {
    playDevice(device);
    // Replaces the picture of `beforeEach`. The call ends right after its options were recorded,
    // which are all that is checked here.
    getPicture.mockRejectedValue({ code: 3 });
    await expect(CoreFileUploaderHelper.uploadImage(true, -1, false, types)).rejects.toBeInstanceOf(CoreCanceledError);
    expect(getPicture.mock.lastCall?.[0]).toMatchObject({ source: 0, quality: 50, media });
  });

  it('a picture is moved to where others are', async () => {
    await CoreFile.writeFile('tmp/picture.jpg', 'other');
    expect(await CoreFileUploaderHelper.uploadImage(false, 5)).toMatchObject({ name: 'picture(1).jpg' });
    // Unlike a file from a source, a picture is moved: nothing stays behind in its folder.
    expect(await namesIn('tmp/1')).toEqual([]);
  });

  // An error's own message is kept, and code 20 has a text of its own. A code without a text gets
  // the general sentence about the video.
  it.each([
    [new CoreCaptureError(3, ''), undefined],
    [{ code: 20 }, 'There is no app'],
    [new Error('Lens is dirty'), 'Lens is dirty'],
    [{ code: 1 }, 'The video could not be recorded.'],
  ])('a recording that ends with %j', async (error, message) => {
    vi.spyOn(console, 'error').mockReturnValue();
    captureVideo.mockRejectedValue(error);
    const recording = CoreFileUploaderHelper.uploadAudioOrVideo(false);
    if (message) await expect(recording).rejects.toThrow(message);
    else await expect(recording).rejects.toBeInstanceOf(CoreCanceledError);
  });

  it.each([
    [undefined, 'default'],
    [4, 'default'],
    ['broken', 'broken'],
    ['No Image Selected', ''],
    [{ code: 3 }, ''],
  ])('no picture because of %j', (error, message) => {
    // An empty message in the table marks a cancellation. A plain string is used as the message,
    // except "No Image Selected"; undefined and a bare number fall back to the default.
    const name = message ? 'CoreError' : 'CoreCanceledError';
    expect(CoreFileUploaderHelper.treatImageError(error, 'default')).toMatchObject({ message, name });
  });
});
