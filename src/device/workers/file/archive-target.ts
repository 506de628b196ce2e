import type { ArchiveTarget } from '@/device/files/archive';
import { pathParts } from '@/device/files/paths';
import { openFile } from './contents';
import { getChildFile, getChildFolder } from './folders';

/** Writing many small files is mostly waiting for the browser. */
const LANES = 16;

/** Creates a new folder, to which an archive is unpacked. */
export function archiveTarget(root: FileSystemDirectoryHandle): ArchiveTarget {
  // nothing else changes these folders, so each one has to be looked up only once
  const folders = new Map([['', Promise.resolve(root)]]);
  const getFolder = (parts: string[]): Promise<FileSystemDirectoryHandle> => {
    const path = parts.join('/');
    let folder = folders.get(path);
    if (!folder) {
      folder = getFolder(parts.slice(0, -1)).then((parent) => getChildFolder(parent, parts[parts.length - 1], true));
      folders.set(path, folder);
    }
    return folder;
  };
  return {
    lanes: LANES,
    async makeFolder(path) {
      await getFolder(pathParts(path));
    },
    async open(path) {
      const parts = pathParts(path);
      const name = parts.pop()!;
      return openFile(await getChildFile(await getFolder(parts), name, true));
    },
  };
}
