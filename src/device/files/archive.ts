import { configure, type Entry, ERR_UNSAFE_FILENAME, type FileEntry, ZipReader } from '@zip.js/zip.js';
import { ArchiveReader } from './archive-reader';
import { FileError, FileErrorCode } from './errors';
import { readSmallFile } from './small-file';
import type { FileProgress } from './types';

// this code runs in a worker already, or in a test
configure({ useWebWorkers: false });

/** Receives the content of one file in pieces. */
export interface ContentWriter {
  write(chunk: Uint8Array): void | Promise<void>;
  close(): void | Promise<void>;
}

/** The folder that an archive is unpacked to. */
export interface ArchiveTarget {
  /** How many files are written at the same time. */
  lanes: number;
  /** Called with the paths of all files and folders before the first one is written. */
  prepare?(paths: string[]): void;
  makeFolder(path: string): Promise<void>;
  /** @param path Path of a file, which is always inside the target. */
  open(path: string): Promise<ContentWriter>;
}

/** Unpacks an archive. If that fails, the caller has to delete what was written until then. */
export async function unpack(
  archive: Blob,
  target: ArchiveTarget,
  freeSpace: number,
  progress: FileProgress = () => undefined,
  only = /^/,
): Promise<void> {
  // Some programs write "\" instead of "/" into the paths of archives.
  const source = new ArchiveReader(archive);
  const reader = new ZipReader(source, { normalizeFilename: (name) => name.replace(/\\/g, '/') });
  try {
    const entries = (await reader.getEntries().catch(explain)).filter(({ filename }) => only.test(filename));
    const sum = (size: 'compressedSize' | 'uncompressedSize'): number =>
      entries.reduce((done, entry) => done + entry[size], 0);
    const total = sum('uncompressedSize');
    // made to become huge: its files are in the same place of the archive
    if (sum('compressedSize') > archive.size) explain(new Error('Its files overlap.'));
    if (total > freeSpace)
      throw new FileError(FileErrorCode.DISK_FULL, 'The device has no room for the content of this archive.');

    target.prepare?.(entries.map(({ filename }) => filename));
    let done = 0;
    await inLanes(target.lanes, entries, async (entry) => {
      if (entry.directory) await target.makeFolder(entry.filename);
      else await unpackFile(source, entry, target, (size) => progress((done += size), total));
    });
  } finally {
    await reader.close();
  }
}

/**
 * Handles several items at the same time, as writing files is mostly waiting for the disk. If one fails, waits for
 * those that have begun and starts no others.
 */
async function inLanes<T>(count: number, items: T[], work: (item: T) => Promise<void>): Promise<void> {
  const left = items.values();
  const failures: unknown[] = [];
  await Promise.all(
    Array.from({ length: count }, async () => {
      for (const item of left) {
        if (failures.length) return;
        await work(item).catch((error: unknown) => failures.push(error));
      }
    }),
  );
  if (failures.length) throw failures[0];
}

async function unpackFile(
  source: ArchiveReader,
  entry: Entry & FileEntry,
  target: ArchiveTarget,
  onWritten: (size: number) => void,
): Promise<void> {
  const writer = await target.open(entry.filename);
  let left = entry.uncompressedSize;
  let failure: unknown;
  const write = async (chunk: Uint8Array): Promise<void> => {
    left -= chunk.length;
    if (left < 0) throw new Error('The file is larger than the archive says');
    try {
      await writer.write(chunk);
    } catch (error) {
      throw (failure = error);
    }
    onWritten(chunk.length);
  };
  try {
    const small = await readSmallFile(source, entry);
    if (small) await write(small);
    else await entry.getData(new WritableStream({ write }), { checkCrc32: true, checkOverlappingEntry: true });
  } catch (error) {
    // the disk has failed, so this is not an error of the archive
    if (failure) throw failure;
    explain(error);
  } finally {
    await writer.close();
  }
}

function explain(error: unknown): never {
  const { message } = error as Error;
  if (message === ERR_UNSAFE_FILENAME)
    throw new FileError(FileErrorCode.SECURITY, 'The archive holds files that lead out of its folder.');
  throw new FileError(FileErrorCode.DAMAGED, `The archive is damaged or of an unknown kind: ${message}`);
}
