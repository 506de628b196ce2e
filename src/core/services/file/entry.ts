import { localUrls } from '@/device';
import type { FileStore } from '@/device/files/file-store';

/** A file or folder on the device. */
export interface FileEntry {
  name: string;
  /** Path relative to the base folder. */
  fullPath: string;
  isFile: boolean;
  isDirectory: boolean;
  /** Address of the file, which pages and frames can load. */
  toURL(): string;
  /** Deletes the file. */
  remove(done?: () => void, failed?: (error: unknown) => void): void;
}

/** Creates an entry. All members are own properties, so that copies of the object also have them. */
export function fileEntry(files: FileStore, path: string, isDirectory: boolean): FileEntry {
  return {
    name: path.slice(path.lastIndexOf('/') + 1),
    fullPath: path,
    isFile: !isDirectory,
    isDirectory,
    toURL: () => localUrls.toUrl(path),
    remove: (done, failed) => void files.delete(path).then(done, failed),
  };
}
