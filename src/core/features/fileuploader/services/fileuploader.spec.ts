/*
 * Checks the upload service together with the file pool and the demo site: what reaches a draft
 * area, under which name, and what stays on the device. The first suite reads the demo site's own
 * storage through `draftFiles`, so it sees the outcome of an upload and not just the calls. The
 * item id links its steps: an upload to item 0 answers the id that later uploads and deletions
 * need. The tests after that suite upload nothing; they compare lists and check accepted types,
 * names and upload options.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { draftArea } from '../../../../../demo-site/data/files';
import { CoreFile, type FileEntry } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { type PoolTest, usePool } from '@/core/services/filepool/testing';
import { CoreUtils } from '@/core/services/utils';
import { playDevice } from '@/device/profile';
import { SiteRefusal } from '../../../../../demo-site/refusal';
import { CoreFileUploader } from './fileuploader';

/**
 * By default a file contains its own path, so its text tells later which file it was, even if
 * names were changed.
 */
const local = (path: string, content = path): Promise<FileEntry> => CoreFile.writeFile(path, content);
/**
 * Sorted because files are written in parallel. "(" sorts before ".", so "photo(1).jpg" comes
 * before "photo.jpg".
 */
const namesIn = async (folder: string): Promise<string[]> =>
  (await CoreFile.getDirectoryContents(folder)).map(({ name }) => name).sort();

describe('sending files to the site', () => {
  let pool: PoolTest;
  beforeEach(async () => {
    pool = await usePool();
  });

  // Cuts the path of the area off each stored path, which leaves the names as keys, with the text
  // of the files as values.
  const draftFiles = async (itemId: number): Promise<Record<string, string>> => {
    const area = draftArea(pool.demoSite.user('student'), itemId);
    return Object.fromEntries(
      await Promise.all(
        pool.demoSite.files
          .list(area)
          .map(async ({ path, content }) => [path.slice(area.length), await content.text()]),
      ),
    );
  };

  it('puts a list into one draft item, where no file replaces another', async () => {
    // Differs from the local `photo.jpg` only in its capital letter. `nameGiver` compares names in
    // lower case, so the second one becomes "photo(1).jpg".
    const onSite = { fileurl: pool.addFile('Photo.jpg', 'old'), filename: 'Photo.jpg', timemodified: 1 };
    const files = [onSite, await local('tmp/photo.jpg', 'new'), await local('tmp/notes.txt', 'notes')];
    // The first file is sent alone, to item 0, and the id that comes back is used for the others.
    // If all were sent at once, there would be no common area yet.
    const itemId = await CoreFileUploader.uploadOrReuploadFiles(files, 'mod_test', 1);
    expect(await draftFiles(itemId)).toEqual({ 'Photo.jpg': 'old', 'photo(1).jpg': 'new', 'notes.txt': 'notes' });

    // The file was only downloaded for the upload, so it was deleted afterwards.
    await vi.waitFor(() => expect(pool.told.at(-1)).toContain('deleted'));
    // The deletion isn't awaited by the upload, so the state can be read only after the pool has
    // told about it.
    expect(await CoreFilepool.getFileStateByUrl(pool.siteId, onSite.fileurl, 1)).toBe('notdownloaded');
    // Files of the device stay, as the options for a draft item don't ask for deletion after the
    // upload.
    expect(await namesIn('tmp')).toEqual(['notes.txt', 'photo.jpg']);
    // An empty list needs no upload: the fixed id of an area without files is answered.
    expect(await CoreFileUploader.uploadOrReuploadFiles([])).toBe(1);
  });

  it('never puts what has answered for the site in the place of a file', async () => {
    // The text has 22 characters, while the entry below says 5 bytes. This difference is how the
    // service notices that something else has answered.
    const fileurl = pool.addFile('essay.py', 'Log in to this network');
    const file = { fileurl, filename: 'essay.py', filesize: 5, timemodified: 1 };
    const upload = vi.spyOn(pool.site, 'uploadFile');
    await expect(CoreFileUploader.uploadOrReuploadFile(file)).rejects.toThrow('could not be transferred');
    expect(upload).not.toHaveBeenCalled();
    pool.addFile('essay.py', 'essay');
    // The same entry works now, as "essay" has 5 bytes. The wrong copy was removed from the pool
    // before the error was thrown; otherwise it could be used again, because `timemodified` is
    // unchanged.
    expect(await draftFiles(await CoreFileUploader.uploadOrReuploadFile(file))).toEqual({ 'essay.py': 'essay' });
  });

  it('adds new files to an existing item', async () => {
    const itemId = await CoreFileUploader.uploadOrReuploadFile(await local('tmp/Photo.jpg', 'old'), 0);
    const others = [await local('tmp/a/photo.jpg', 'a'), await local('tmp/b/photo.jpg', 'b')];
    // An entry that isn't a file of the device is not sent, but its name counts as taken. So the
    // two new files become "photo(1).jpg" and "photo(2).jpg", in the order of the list.
    await CoreFileUploader.uploadFiles(itemId, [{ filename: 'Photo.jpg' }, ...others]);
    expect(await draftFiles(itemId)).toEqual({ 'Photo.jpg': 'old', 'photo(1).jpg': 'a', 'photo(2).jpg': 'b' });

    // Files are compared by address: "u" is missing from the current list, so `Photo.jpg` is
    // deleted, while "v" is in both lists and stays.
    await CoreFileUploader.deleteDraftFiles(
      itemId,
      CoreFileUploader.getFilesToDelete(
        [
          { filename: 'Photo.jpg', filepath: '/', fileurl: 'u' },
          { filename: 'kept', fileurl: 'v' },
        ],
        [{ filename: 'kept', fileurl: 'v' }],
      ),
    );
    expect(Object.keys(await draftFiles(itemId))).toEqual(['photo(1).jpg', 'photo(2).jpg']);
    // For a site that can't be found, the answer is false and not a rejection, so callers can ask
    // without handling errors.
    expect([
      await CoreFileUploader.canDeleteDraftFiles(),
      await CoreFileUploader.canDeleteDraftFiles('unknown'),
    ]).toEqual([true, false]);
  });

  it('adds files once, however often somebody has to save, and not those that were taken out meanwhile', async () => {
    const itemId = await CoreFileUploader.uploadOrReuploadFile(await local('tmp/old.txt', 'old'), 0);
    const [kept, lost, unwanted] = await Promise.all(
      ['kept', 'lost', 'unwanted'].map((name) => local(`tmp/${name}.txt`)),
    );
    // Has to be taken before the spy is installed, since the mock calls it to really send the
    // file. `bind` keeps the site as its `this`.
    const send = pool.site.uploadFile.bind(pool.site);
    const upload = vi.spyOn(pool.site, 'uploadFile').mockImplementation(async (uri, ...rest) => {
      const uploaded = await send(uri, ...rest);
      // the file has arrived, and only the site's answer is lost
      if (uri === lost.toURL()) throw new Error('The line is gone');
      return uploaded;
    });
    // The error arrives only after all three uploads have ended. By then, "kept" and "unwanted"
    // are noted as sent, and "lost" is noted with undefined, as its fate isn't known.
    await expect(CoreFileUploader.uploadFiles(itemId, [kept, lost, unwanted])).rejects.toThrow('gone');
    await vi.waitFor(async () => expect(Object.keys(await draftFiles(itemId))).toHaveLength(4));
    // Forgets the calls of the first attempt, so that the last check counts only those of the
    // second one.
    upload.mockClear().mockImplementation(send);
    // Deletes "unwanted", which has left the list, and also "lost", which may have arrived, before
    // "lost" is sent again. "old.txt" was never noted by `uploadFiles`, so it isn't touched.
    await CoreFileUploader.uploadFiles(itemId, [kept, lost]);
    expect(Object.keys(await draftFiles(itemId)).sort()).toEqual(['kept.txt', 'lost.txt', 'old.txt']);
    expect(upload.mock.calls.map(([uri]) => uri)).toEqual([lost.toURL()]);
  });

  it('deletes a file only once the site has it', async () => {
    const file = await local('tmp/a.txt');
    const options = { fileName: 'a.txt', deleteAfterUpload: true };
    // Refuses just once, so the same file can be sent with the same options afterwards. That works
    // only if the failure has left it in place.
    vi.spyOn(pool.site, 'uploadFile').mockRejectedValueOnce(new SiteRefusal('full', 'No room'));
    await expect(CoreFileUploader.uploadFile(file.toURL(), options)).rejects.toThrow('No room');
    expect(await namesIn('tmp')).toEqual(['a.txt']);
    await CoreFileUploader.uploadFile(file.toURL(), options);
    // The upload resolves without waiting for the deletion, so the folder may still have the file
    // for a moment.
    await vi.waitFor(async () => expect(await namesIn('tmp')).toEqual([]));
  });

  it('keeps files until they can be sent', async () => {
    const online = { filename: 'site.txt', fileurl: 'https://s.example/site.txt' };
    // Both files are written to the folder, but only the first one is taken into the list. The
    // other is what storing has to clear away.
    const [kept] = await Promise.all(['photo.jpg', 'unwanted.txt'].map((name) => local(`offline/${name}`)));
    const files = [online, kept, await local('tmp/photo.jpg'), await local('tmp/x/photo.jpg')];
    const stored = await CoreFileUploader.storeFilesToUpload('offline', files);
    // The number counts all files of the device in the list: the one that was already in the
    // folder and the two that are copied to it.
    expect(stored).toEqual({ online: [online], offline: 3 });
    expect(await namesIn('offline')).toEqual(['photo(1).jpg', 'photo(2).jpg', 'photo.jpg']);
    // The text is still the file's own path, so neither of the other two photos was written over
    // it.
    expect(await CoreFile.readFile('offline/photo.jpg')).toBe('offline/photo.jpg');

    // One file of the site and three stored ones. If the folder is missing, the files of the site
    // are still answered.
    expect(await CoreFileUploader.getStoredFilesFromOfflineFilesObject(stored, 'offline')).toHaveLength(4);
    expect(await CoreFileUploader.getStoredFilesFromOfflineFilesObject(stored, 'gone')).toEqual([online]);
    // An empty list also empties the folder, so nothing of an earlier list can be sent by mistake.
    expect(await CoreFileUploader.storeFilesToUpload('offline', [])).toEqual({ online: [], offline: 0 });
    expect(await namesIn('offline')).toEqual([]);
  });

  it('clears only temporary copies', async () => {
    const files: CoreFileEntry[] = [{ filename: 'a' }, await local('offline/b'), await local('tmp/c')];
    CoreFileUploader.clearTmpFiles(files);
    // The files are removed through callbacks that nobody waits for, so the folders can't be read
    // right after the call.
    await CoreUtils.nextTick();
    expect([await namesIn('tmp'), await namesIn('offline')]).toEqual([[], ['b']]);
  });
});

it('notices a file that took the place of another of the same name', async () => {
  const onSite = { filename: 'photo.jpg', fileurl: 'https://s.example/photo.jpg' };
  const [stored, taken] = await Promise.all([local('offline/photo.jpg'), local('tmp/photo.jpg')]);
  const isChange = (now: CoreFileEntry, before: CoreFileEntry): boolean =>
    CoreFileUploader.areFileListDifferent([now], [before]);
  // The names are all equal, so the path on the device decides: "tmp/photo.jpg" differs from none
  // and from "offline/photo.jpg". Two entries for the same path count as one file, even if they
  // are different objects.
  expect([
    isChange(taken, onSite),
    isChange(taken, stored),
    isChange(stored, await local('offline/photo.jpg')),
  ]).toEqual([true, true, false]);
});

// A missing list equals an empty one, and the same names in another order count as a difference.
it.each([
  [[], undefined, false],
  [['a', 'b'], ['a', 'b'], false],
  [['a', 'b'], ['b', 'a'], true],
  [['a'], [], true],
])('tells whether lists differ: %j and %j', (...[a, b, differ]) => {
  const toFiles = (names?: string[]): CoreFileEntry[] | undefined => names?.map((filename) => ({ filename }));
  expect(CoreFileUploader.areFileListDifferent(toFiles(a), toFiles(b))).toBe(differ);
});

// No list accepts everything, while an empty list refuses the file. A given type outweighs the
// name, so "a.png" sent as text/plain is refused as "txt". application/octet-stream says nothing
// about the content, so the extension decides. A file with neither type nor extension is let
// through.
it.each<[string[] | undefined, string | undefined, string | undefined, string | undefined]>([
  [undefined, undefined, undefined, undefined],
  [['image/png'], 'a.txt', undefined, 'txt'],
  [['image/png'], 'a', undefined, undefined],
  [['image/png'], 'a.png', 'image/png', undefined],
  [['image/png'], 'a.png', 'text/plain', 'txt'],
  [['application/zip'], 'a.zip', 'application/x-zip-compressed', undefined],
  [['application/pdf'], 'a.pdf', 'application/octet-stream', undefined],
  [['application/pdf'], 'a.zip', 'application/octet-stream', 'zip'],
  [['application/pdf', 'image/png'], 'prog.exe', 'application/x-msdownload', 'exe'],
  [[], 'a.pdf', undefined, 'pdf'],
])('checks with accepted types %j the file %s of type %s', (accepted, path, type, refused) => {
  // An accepted file gives undefined, so the result serves both as the answer and as the message
  // for the user.
  expect(CoreFileUploader.isInvalidMimetype(accepted, path, type)).toBe(
    refused && `Files of this type are not accepted here: ${refused}`,
  );
});

it('reads the types that an activity accepts', () => {
  expect(() => CoreFileUploader.isInvalidMimetype(['a/b'])).toThrow('No mimetype or path supplied.');
  expect(['*', ' ', ''].map((text) => CoreFileUploader.prepareFiletypeList(text))).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  // Commas and semicolons both separate entries, and a missing dot is added. An unknown extension
  // such as "sb9" is still listed for the user, but has no name and adds nothing to `mimetypes`.
  expect(CoreFileUploader.prepareFiletypeList('application/pdf, .TXT;sb9')).toEqual({
    info: [
      { name: 'PDF document', extlist: '.pdf' },
      { name: 'Text file', extlist: '.TXT' },
      { name: undefined, extlist: '.sb9' },
    ],
    mimetypes: ['application/pdf', 'text/plain'],
  });
  const group = CoreFileUploader.prepareFiletypeList('web_image')!;
  // A group is one entry for the user, with its extensions separated by spaces, while `mimetypes`
  // has the separate types to check against.
  expect(group.info).toEqual([
    { name: 'Image files for web pages', extlist: expect.stringMatching(/^\.\w+( \.\w+)+$/) },
  ]);
  expect(group.mimetypes).toContain('image/png');
});

describe('names and types of what is sent', () => {
  // Matches an underscore and 14 digits. The backslash is doubled because this is a string that
  // becomes part of a regular expression.
  const STAMP = '_\\d{14}';

  // The time goes before the first dot, so "a.b.mp3" keeps ".b.mp3" as its end. A name that
  // already ends in such a time doesn't get a second one.
  it.each([
    ['recording.mp3', `^recording${STAMP}\\.mp3$`],
    ['a.b.mp3', `^a${STAMP}\\.b\\.mp3$`],
    ['x_20250102030405.mp3', '^x_20250102030405\\.mp3$'],
  ])('of the recording %s', (name, expected) => {
    expect(CoreFileUploader.getMediaUploadOptions({ name, fullPath: `tmp/${name}` })).toMatchObject({
      fileName: expect.stringMatching(expected),
      mimeType: 'audio/mpeg',
      deleteAfterUpload: true,
      itemId: 0,
    });
  });

  // A new picture gets a time in its name on iOS but not on Android. Names from an album lose the
  // query, and are decoded before the last part is taken: "My%20pictures%2Fa%20b.jpg" gives "a
  // b.jpg". Those files belong to the user, so they aren't deleted after the upload.
  it.each([
    ['android', 'tmp/picture.jpg', false, '^picture\\.jpg$', true],
    ['ios', 'tmp/picture.jpg', false, `^picture${STAMP}\\.jpg$`, true],
    ['android', 'content://media/photo.jpg?1234', true, '^photo\\.jpg$', false],
    ['android', 'content://media/My%20pictures%2Fa%20b.jpg', true, '^a b\\.jpg$', false],
  ] as const)('of a picture on %s, %s', (device, uri, isFromAlbum, name, deleteAfterUpload) => {
    playDevice(device);
    expect(CoreFileUploader.getCameraUploadOptions(uri, isFromAlbum)).toMatchObject({
      fileName: expect.stringMatching(name),
      mimeType: 'image/jpeg',
      deleteAfterUpload,
    });
  });
});
