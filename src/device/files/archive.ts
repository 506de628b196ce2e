import { BlobReader, configure, type Entry, ERR_UNSAFE_FILENAME, type FileEntry, ZipReader } from '@zip.js/zip.js';
import { FileError, FileErrorCode } from './errors';
import type { FileProgress } from './types';

configure({ useWebWorkers: false }); // this runs in one, or in a test

const LANES = 4;

/** Takes the content of one file, piece by piece. */
export interface ContentWriter {
  write(chunk: Uint8Array): void | Promise<void>;
  close(): void | Promise<void>;
}

/** Where an archive is unpacked to. */
export interface ArchiveTarget {
  makeFolder(path: string): Promise<void>;
  /** @param path Never leads out of the target. */
  open(path: string): Promise<ContentWriter>;
}

/** Unpacks an archive. Whatever has been written when it fails is for the caller to remove. */
export async function unpack(archive: Blob, target: ArchiveTarget, freeSpace: number, progress: FileProgress = () => undefined): Promise<void> {
  // Some programs write "\" between folders.
  const reader = new ZipReader(new BlobReader(archive), { normalizeFilename: (name) => name.replace(/\\/g, '/') });
  try {
    const entries = await reader.getEntries().catch(explain);
    const total = entries.reduce((sum, entry) => sum + entry.uncompressedSize, 0);
    if (total > freeSpace) throw new FileError(FileErrorCode.DISK_FULL, 'The device has no room for the content of this archive.');

    let done = 0;
    await inLanes(entries, async (entry) => {
      if (entry.directory) await target.makeFolder(entry.filename);
      else await unpackFile(entry, target, (size) => progress(done += size, total));
    });
  } finally {
    await reader.close();
  }
}

/** Works on several items at a time, as files mostly wait for the disk. When one fails, those begun are waited for. */
async function inLanes<T>(items: T[], work: (item: T) => Promise<void>): Promise<void> {
  const left = items.values();
  const failures: unknown[] = [];
  await Promise.all(Array.from({ length: LANES }, async () => {
    for (const item of left) {
      if (failures.length) return;
      await work(item).catch((error: unknown) => failures.push(error));
    }
  }));
  if (failures.length) throw failures[0];
}

async function unpackFile(entry: Entry & FileEntry, target: ArchiveTarget, onWritten: (size: number) => void): Promise<void> {
  const writer = await target.open(entry.filename);
  let left = entry.uncompressedSize;
  let failure: unknown;
  const content = new WritableStream<Uint8Array>({
    async write(chunk) {
      left -= chunk.length;
      if (left < 0) throw new Error('The file is larger than the archive says');
      try {
        await writer.write(chunk);
      } catch (error) {
        throw failure = error;
      }
      onWritten(chunk.length);
    },
  });
  try {
    await entry.getData(content, { checkCrc32: true, checkOverlappingEntry: true });
  } catch (error) {
    if (failure) throw failure; // the disk's, not the archive's
    explain(error);
  } finally {
    await writer.close();
  }
}

function explain(error: unknown): never {
  const { message } = error as Error;
  if (message === ERR_UNSAFE_FILENAME) throw new FileError(FileErrorCode.SECURITY, 'The archive holds files that lead out of its folder.');
  throw new FileError(FileErrorCode.DAMAGED, `The archive is damaged or of an unknown kind: ${message}`);
}
