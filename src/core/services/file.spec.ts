/*
 * Runs the file service against a store in memory, which is replaced before each test so that no
 * files carry over. The tests write through the service and then check the paths, local addresses
 * and error codes that it answers, including the cases where a folder doesn't exist.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { FILE_STORE } from '@/device';
import { memoryFileStore } from '@/device/files/file-store';
import { CoreFile, CoreFileFormat } from '@/core/services/file';

beforeEach(() => void TestBed.overrideProvider(FILE_STORE, { useValue: memoryFileStore() }));

it('writes, finds and removes files', async () => {
  const entry = await CoreFile.writeFile('a/x y.json', '{"b":1}');
  expect(entry).toMatchObject({ name: 'x y.json', fullPath: 'a/x y.json', isFile: true, isDirectory: false });
  expect(CoreFile.removeBasePath(entry.toURL())).toBe('a/x y.json');
  expect(await CoreFile.readFile('a/x y.json', CoreFileFormat.JSON)).toEqual({ b: 1 });
  // The size is the 7 bytes of the text {"b":1}.
  expect(await CoreFile.getFileObjectFromFileEntry(await CoreFile.getExternalFile(entry.toURL()))).toMatchObject({
    name: 'x y.json',
    size: 7,
  });
  expect((await CoreFile.getDirectoryContents('a')).map((item) => item.name)).toEqual(['x y.json']);
  // The path exists but is a folder, which getFile rejects too.
  await expect(CoreFile.getFile('a')).rejects.toThrow();
  await new Promise<void>((done, failed) => entry.remove(done, failed));
  await expect(CoreFile.removeFile('a/x y.json')).rejects.toMatchObject({
    code: 1,
    message: 'This file could not be found.',
  });
});

it('moves and copies files by their addresses', async () => {
  const picked = await CoreFile.writeFile('tmp/photo.jpg', 'photo');
  // The copy has to come before the move, which takes the picked file away. Both results hold the
  // 5 bytes of "photo", hence the size of 10 below.
  await CoreFile.copyFile(picked.toURL(), 'sites/a/one.jpg');
  expect((await CoreFile.moveExternalFile(picked.toURL(), 'sites/a/two.jpg')).fullPath).toBe('sites/a/two.jpg');
  expect(await CoreFile.getDirectorySize(CoreFile.getSiteFolder('a'))).toBe(10);
  await expect(CoreFile.copyFile('https://other.example/x', 'y')).rejects.toMatchObject({ code: 1 });
});

it('keeps only the files that are still used', async () => {
  const [kept] = await Promise.all(['a.txt', 'b.txt'].map((name) => CoreFile.writeFile(`offline/${name}`, name)));
  const sameName = await CoreFile.writeFile('tmp/b.txt', 'another one');
  // Files are matched by full path, not by name: tmp/b.txt doesn't protect offline/b.txt, and
  // neither does a site file, which has no local address.
  await CoreFile.removeUnusedFiles('offline', [
    kept,
    sameName,
    { filename: 'b.txt', fileurl: 'https://site.example/b.txt' },
  ]);
  expect((await CoreFile.getDirectoryContents('offline')).map((item) => item.name)).toEqual(['a.txt']);
  // A missing folder counts as empty, so this must not reject.
  await CoreFile.removeUnusedFiles('none', []);
});

it('finds free names', async () => {
  for (const name of ['Photo.jpg', 'photo(1).jpg', 'x']) await CoreFile.writeFile(`a/${name}`, '');
  // Names are compared in lower case, so photo.jpg clashes with Photo.jpg, (1) is taken as well,
  // and (2) is the first free number.
  const names = ['new.jpg', 'photo.jpg', 'x', 'x.'].map((name) => CoreFile.getUniqueNameInFolder('a', name));
  expect(await Promise.all(names)).toEqual(['new.jpg', 'photo(2).jpg', 'x(1)', 'x.']);
  expect(await CoreFile.getUniqueNameInFolder('none', 'x', 'mp3')).toBe('x.mp3');
  // The number goes before the last dot only, and the capital letter is kept.
  expect(CoreFile.calculateUniqueName({ 'a.b.txt': 1 }, 'A.b.txt')).toBe('A.b(1).txt');
});

it('empties the temporary folder', async () => {
  // No temporary folder has been written yet, and clearing must still succeed.
  await CoreFile.clearTmpFolder();
  await CoreFile.writeFile('tmp/a/b', '');
  await CoreFile.clearTmpFolder();
  await expect(CoreFile.getDir('tmp')).rejects.toMatchObject({ code: 1 });
});

it('splits paths', () => {
  // Without a slash, the directory is empty and the whole text is the name.
  expect(['x', 'a/b/x', 'https://s.example/x'].map((path) => CoreFile.getFileAndDirectoryFromPath(path))).toEqual([
    { directory: '', name: 'x' },
    { directory: 'a/b', name: 'x' },
    { directory: 'https://s.example', name: 'x' },
  ]);
  expect(CoreFile.convertFileSrc('https://s.example/x')).toBe('https://s.example/x');
  expect(
    ['tmp/x', `${CoreFile.getBasePathInstant()}x`, 'https://s.example/x'].map((path) =>
      CoreFile.isFileInAppFolder(path),
    ),
  ).toEqual([true, true, false]);
});
