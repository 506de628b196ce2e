/*
 * Holds the file stores to one behaviour: the first suite runs the same tests against the store
 * with a worker and the one in memory, so both must give the same results and error codes. Its
 * tests share the folder `t`, which is deleted after each of them, as the stores live on from test
 * to test. Manipulated archives then go to a worker store alone, and the last tests call `unpack`
 * directly, with fake targets that count or forbid writing.
 */
import { BlobWriter, TextReader, ZipWriter, type ZipWriterAddDataOptions } from '@zip.js/zip.js';
import { afterAll, afterEach, describe, expect, it, vi } from 'vitest';
import { unpack } from './archive';
import { FileErrorCode, type FileStore, memoryFileStore, TransferErrorCode, workerFileStore } from './file-store';

const worker = workerFileStore();
const stores = { worker, memory: memoryFileStore() };
afterAll(() => worker.dispose());

/**
 * Files are stored without compression, so that their text stands in the archive byte for byte.
 * Tests below search for it there and change it.
 */
async function makeZip(files: Record<string, string>): Promise<Uint8Array<ArrayBuffer>> {
  const zip = new ZipWriter(new BlobWriter(), { useWebWorkers: false });
  for (const [name, text] of Object.entries(files)) await zip.add(name, new TextReader(text), { level: 0 });
  return new Uint8Array(await (await zip.close()).arrayBuffer());
}

async function textOf(files: FileStore, path: string): Promise<string> {
  return (await files.read(path)).text();
}

/** Paths of all files below a folder. */
async function tree(files: FileStore, path: string): Promise<string[]> {
  const items = await files.list(path);
  return (
    await Promise.all(items.map(({ name, folder }) => (folder ? tree(files, `${path}/${name}`) : [`${path}/${name}`])))
  )
    .flat()
    .sort();
}

describe.each(Object.entries(stores))('%s files', (_, files) => {
  afterEach(() => files.delete('t').catch(() => undefined));

  it('keeps what is written', async () => {
    await files.write('t/a b/ü#?.txt', 'one');
    await files.write('t/a b/ü#?.txt', 'two');
    await files.write('t/a b/ü#?.txt', new Blob([' three']), true);
    // The path resolves to the one above: the empty name and "." are dropped, and ".." takes back
    // "x", which needn't exist. "two" and " three" make the 9 bytes expected below.
    expect(await textOf(files, '/t/./x/../a b/ü#?.txt')).toBe('two three');
    // A precision of -4 allows a difference of less than 10000 / 2 = 5000 milliseconds.
    expect(await files.stat('t/a b/ü#?.txt')).toEqual({
      folder: false,
      size: 9,
      modified: expect.closeTo(Date.now(), -4) as number,
    });
    expect(await files.list('t')).toEqual([{ name: 'a b', folder: true }]);
    expect(await files.size('t')).toBe(9);
  });

  it('moves, copies and deletes files and folders', async () => {
    await files.write('t/a/1', 'new');
    await files.write('t/a/b/2', 'x');
    await files.write('t/c/1', 'old');
    // The target lies in the source, so the copy must not take in itself: `t/a/copy` gets `1` and
    // `b/2`, but no second `copy`.
    await files.copy('t/a', 't/a/copy');
    await files.move('t/a', 't/c');
    expect(await tree(files, 't')).toEqual(['t/c/1', 't/c/b/2', 't/c/copy/1', 't/c/copy/b/2']);
    expect(await textOf(files, 't/c/1')).toBe('new');
    await files.move('t/c/1', 't/c/1');
    await files.move('t/c/1', 't/c/b/2');
    await files.delete('t/c/copy');
    expect(await tree(files, 't')).toEqual(['t/c/b/2']);
  });

  // Each case runs with an empty `t/folder` in place. `t/../../x` takes back more names than it
  // has, while `t/..` stays within bounds but resolves to the root of all files, so the codes
  // differ.
  it.each<[string, (store: FileStore) => Promise<unknown>, FileErrorCode]>([
    ['a missing file', (store) => store.read('t/none'), FileErrorCode.NOT_FOUND],
    ['a file in a missing folder', (store) => store.delete('t/none/x'), FileErrorCode.NOT_FOUND],
    ['a path that leads out', (store) => store.write('t/../../x', ''), FileErrorCode.SECURITY],
    ['a folder read as a file', (store) => store.read('t/folder'), FileErrorCode.WRONG_KIND],
    ['deleting everything', (store) => store.delete('t/..'), FileErrorCode.INVALID_MODIFICATION],
    ['a folder moved into itself', (store) => store.move('t/folder', 't/folder/x'), FileErrorCode.INVALID_MODIFICATION],
  ])('refuses %s', async (__, act, code) => {
    await files.makeFolder('t/folder');
    await expect(act(files)).rejects.toMatchObject({ name: 'FileError', code });
  });

  it('unpacks archives', async () => {
    await files.write('t/p.zip', new Blob([await makeZip({ 'a/': '', './a/1.txt': 'one', 'b\\2.txt': 'two' })]));
    await files.write('t/out/old', 'stays');
    const steps: number[][] = [];
    await files.unzip('t/p.zip', 't/out', (done, total) => steps.push([done, total!]));
    expect(await tree(files, 't/out')).toEqual(['t/out/a/1.txt', 't/out/b/2.txt', 't/out/old']);
    expect(await textOf(files, 't/out/b/2.txt')).toBe('two');
    expect(steps[steps.length - 1]).toEqual([6, 6]);
  });

  it.each([false, true])('treats the files of an archive like all others; apart: %s', async (apart) => {
    const content = { 'a.html': '<p>', 'b/c/1.txt': 'one', 'b/c/2.txt': 'two', 'b/3.txt': '', 'd/': '', 'e/4': '4' };
    await files.write('t/p.zip', new Blob([await makeZip(content)]));
    await files.unzip('t/p.zip', 't/p', undefined, { apart });
    // The empty folder `d` can't appear here, as `tree` only finds files, so `list` has to prove
    // that it exists.
    const all = ['t/p/a.html', 't/p/b/3.txt', 't/p/b/c/1.txt', 't/p/b/c/2.txt', 't/p/e/4'];
    expect(await tree(files, 't/p')).toEqual(all);
    expect(await files.list('t/p/d')).toEqual([]);
    expect(await files.stat('t/p/b/c')).toMatchObject({ folder: true });
    expect(await files.stat('t/p/b/c/1.txt')).toMatchObject({ folder: false, size: 3 });
    // `b/c` holds 3 + 3 bytes. All files together have 3 + 3 + 3 + 0 + 1 = 10, which is only a
    // lower limit, because a pack contains its index as well.
    expect([await files.size('t/p/b/c'), (await files.size('t/p')) >= 10]).toEqual([6, true]);
    expect([await textOf(files, 't/p/b/c/2.txt'), await textOf(files, 't/p/b/3.txt')]).toEqual(['two', '']);
    await expect(files.read('t/p/b')).rejects.toMatchObject({ code: FileErrorCode.WRONG_KIND });
    await expect(files.list('t/p/a.html')).rejects.toMatchObject({ code: FileErrorCode.WRONG_KIND });
    await expect(files.read('t/p/b/c/3.txt')).rejects.toMatchObject({ code: FileErrorCode.NOT_FOUND });

    // What is written later has to win over the unpacked file with the same path, and has to be
    // listed together with the others.
    await files.write('t/p/a.html', 'mine');
    await files.write('t/p/b/5', 'more');
    expect([await textOf(files, 't/p/a.html'), await tree(files, 't/p')]).toEqual(['mine', [...all, 't/p/b/5'].sort()]);
    // Takes `b` to another place, appends to an unpacked file there and merges all of it back.
    // "one more" shows that appending starts from the unpacked content. The two deleted files must
    // not show up again.
    await files.move('t/p/b', 't/q/b');
    await files.write('t/q/b/c/1.txt', ' more', true);
    await files.copy('t/q', 't/p');
    await files.delete('t/p/a.html');
    await files.delete('t/p/b/c/2.txt');
    expect(await tree(files, 't/p')).toEqual(['t/p/b/3.txt', 't/p/b/5', 't/p/b/c/1.txt', 't/p/e/4']);
    expect(await textOf(files, 't/p/b/c/1.txt')).toBe('one more');

    // Unlike a move, `replace` doesn't merge: `b/5` has to be gone, and `a.html` has its first
    // content again.
    await files.unzip('t/p.zip', 't/new', undefined, { apart });
    await files.replace('t/new', 't/p');
    expect([await tree(files, 't/p'), await textOf(files, 't/p/a.html')]).toEqual([all, '<p>']);
    await files.delete('t/p');
    expect(await files.list('t')).toEqual(expect.not.arrayContaining([{ name: 'p', folder: true }]));
  });

  it('leaves nothing of a bad archive', async () => {
    // Flipping the lowest bit turns "BAD" into "CAD", which no longer fits the checksum. The
    // intact file comes first in the archive, and must not stay behind either.
    const damaged = await makeZip({ 'good.txt': 'good', 'bad.txt': 'BAD' });
    // looks for the whole word, as a "B" alone may also be a part of the date in the archive
    damaged[new TextDecoder('latin1').decode(damaged).indexOf('BAD')] ^= 1;
    // A ZIP file has its directory at the end, so the first 60 bytes are without it.
    const broken = (await makeZip({ 'a.txt': 'a' })).slice(0, 60);
    for (const [bytes, code] of [
      [damaged, FileErrorCode.DAMAGED],
      [broken, FileErrorCode.DAMAGED],
      [await makeZip({ 'ok.txt': 'ok', '../out.txt': 'x' }), FileErrorCode.SECURITY],
    ] as const) {
      await files.write('t/p.zip', new Blob([bytes]));
      await expect(files.unzip('t/p.zip', 't/out')).rejects.toMatchObject({ code });
    }
    expect(await tree(files, 't')).toEqual(['t/p.zip']);
  });

  it('downloads', async () => {
    const steps: unknown[] = [];
    const url = URL.createObjectURL(new Blob(['content'], { type: 'Text/Plain;charset=utf-8' }));
    expect(await files.download(url, 't/a/x', (done, total) => steps.push([done, total]))).toEqual({
      size: 7,
      type: 'text/plain',
    });
    expect([await textOf(files, 't/a/x'), steps]).toEqual(['content', [[7, 7]]]);
  });

  it('keeps the old file when a download fails', async () => {
    await files.write('t/x', 'old');
    await expect(files.download('/_local/none', 't/x')).rejects.toMatchObject({
      code: TransferErrorCode.FILE,
      source: '/_local/none',
      status: 404,
    });
    await expect(files.download('http://127.0.0.1:1/', 't/x')).rejects.toMatchObject({
      code: TransferErrorCode.CONNECTION,
    });
    await expect(files.download('/assets/lang/en.json', 't/x', undefined, AbortSignal.abort())).rejects.toMatchObject({
      code: TransferErrorCode.ABORTED,
    });
    // Data addresses are answered with success, so only the type gives these two away: neither a
    // page nor JSON can be a file that ends in `.pdf`.
    await expect(files.download('data:text/html,Log in to this network/a.pdf', 't/x')).rejects.toMatchObject({
      code: TransferErrorCode.CONNECTION,
    });
    await expect(files.download('data:application/json,{"error":"Log in"}/a.pdf', 't/x')).rejects.toMatchObject({
      code: TransferErrorCode.FILE,
    });
    expect([await tree(files, 't'), await textOf(files, 't/x')]).toEqual([['t/x'], 'old']);
  });
});

describe('archives that mean harm', () => {
  const files = workerFileStore();
  afterAll(() => files.dispose());
  afterEach(() => files.delete('t').catch(() => undefined));

  const deflated = async (options: ZipWriterAddDataOptions = {}): Promise<Uint8Array<ArrayBuffer>> => {
    const zip = new ZipWriter(new BlobWriter(), { useWebWorkers: false });
    await zip.add('a.txt', new TextReader('a'.repeat(5000)), { extendedTimestamp: false, ...options });
    return new Uint8Array(await (await zip.close()).arrayBuffer());
  };
  /** Changes a number in the directory of an archive, which begins with the signature of its first entry. */
  const inDirectory = (archive: Uint8Array<ArrayBuffer>, offset: number, value: number): Uint8Array<ArrayBuffer> => {
    // Latin1 makes one character of each byte, so the position in the text is that in the archive.
    // ZIP stores numbers with the lowest byte first, hence `true`.
    const start = new TextDecoder('latin1').decode(archive).indexOf('PK\x01\x02');
    new DataView(archive.buffer).setUint32(start + offset, value, true);
    return archive;
  };

  // Offset 24 of a directory entry is the size after unpacking, in truth 5000. 10 and 9000
  // contradict it, and 0xfffffff0 stays just below 0xffffffff, which would refer to a ZIP64 field.
  // The absolute path needs a check of its own, because `pathParts` drops the empty name before
  // the first slash.
  it.each([
    ['an absolute path', () => makeZip({ '/etc/x': 'x' }), FileErrorCode.SECURITY],
    ['a path that leads out with "\\"', () => makeZip({ '..\\x': 'x' }), FileErrorCode.SECURITY],
    ['the name of a pack', () => makeZip({ 'a/.packed-files': 'x' }), FileErrorCode.SECURITY],
    ['more than it says', async () => inDirectory(await deflated(), 24, 10), FileErrorCode.DAMAGED],
    ['less than it says', async () => inDirectory(await deflated(), 24, 9000), FileErrorCode.DAMAGED],
    ['more than fits', async () => inDirectory(await deflated(), 24, 0xfffffff0), FileErrorCode.DAMAGED],
    ['a password', () => deflated({ password: 'quince' }), FileErrorCode.DAMAGED],
  ])('stores nothing of one with %s', async (_, make, code) => {
    await files.write('t/p.zip', new Blob([await make()]));
    await expect(files.unzip('t/p.zip', 't/p')).rejects.toMatchObject({ code });
    expect(await tree(files, 't')).toEqual(['t/p.zip']);
  });

  it('takes the last of two files with the same name', async () => {
    // `ZipWriter` refuses a name that it already has, so `b.txt` is renamed in the bytes, both
    // before its content and in the directory. The new name is as long as the old one, so all
    // positions stay valid.
    const archive = await makeZip({ 'a.txt': 'one', 'b.txt': 'two' });
    const text = new TextDecoder('latin1').decode(archive);
    for (let at = text.indexOf('b.txt'); at >= 0; at = text.indexOf('b.txt', at + 1)) archive[at] = 'a'.charCodeAt(0);
    await files.write('t/p.zip', new Blob([archive]));
    await files.unzip('t/p.zip', 't/p');
    expect([await tree(files, 't/p'), await textOf(files, 't/p/a.txt')]).toEqual([['t/p/a.txt'], 'two']);
  });
});

it('reads files of an archive that lie across the pieces in which it is read', async () => {
  const archive = new Blob([await makeZip({ a: 'a'.repeat(200000), b: 'b'.repeat(200000), c: 'c'.repeat(900000) })]);
  const sizes: number[] = [];
  const open = async () => ({ write: (chunk: Uint8Array) => void sizes.push(chunk.length), close: () => undefined });
  await unpack(archive, { lanes: 16, makeFolder: vi.fn(), open }, 2e6, undefined, /^[ab]$/);
  expect(sizes.reduce((sum, size) => sum + size)).toBe(400000);
  await unpack(archive, { lanes: 16, makeFolder: vi.fn(), open }, 2e6);
  // `sizes` still holds the 400000 of the first call, and the second adds 200000 + 200000 +
  // 900000.
  expect(sizes.reduce((sum, size) => sum + size)).toBe(1700000);
});

it('refuses an archive that the device has no room for', async () => {
  const archive = new Blob([await makeZip({ a: '123' })]);
  // One mock stands for creating folders and opening files, so the last line proves that the 3
  // bytes were compared with the space of 2 before either happened.
  const write = vi.fn();
  await expect(unpack(archive, { lanes: 1, makeFolder: write, open: write }, 2)).rejects.toMatchObject({
    code: FileErrorCode.DISK_FULL,
  });
  expect(write).not.toHaveBeenCalled();
});
