import { ask } from '@/device/files/ask';

/**
 * A file without useful content. On a full device, the app gets its room at the next start. The file itself stays, see
 * `lendReserve`.
 */
const NAME = 'reserve';
const SIZE = 1048576;

const openReserve = async (): Promise<FileSystemSyncAccessHandle> => {
  const root = await navigator.storage.getDirectory();
  return (await root.getFileHandle(NAME, { create: true })).createSyncAccessHandle();
};

/** Fills the file if there is room for it. */
export async function keepReserve(): Promise<void> {
  const access = await openReserve();
  try {
    if (access.getSize() < SIZE) access.write(new Uint8Array(SIZE), { at: 0 });
  } finally {
    access.close();
  }
}

/**
 * Empties the file, and deletes those that are kept for later databases: a full device may have created one that it
 * could not begin, and SQLite would fail at that.
 *
 * @param path The folder of the databases, and the one within it that has their files.
 */
export async function useReserve(path: string[]): Promise<void> {
  let folder = await navigator.storage.getDirectory();
  for (const name of path) folder = await folder.getDirectoryHandle(name, { create: true });
  for await (const handle of folder.values() as AsyncIterable<FileSystemFileHandle>) {
    const file = await ask(handle, () => handle.getFile());
    // the file of a database begins with its path
    if ((await file.slice(0, 1).text()) !== '/') await folder.removeEntry(handle.name);
  }
  const access = await openReserve();
  access.truncate(0);
  access.close();
}

/**
 * When SQLite starts, it creates a file for a moment, to see how handles work in this browser. A full device has no room
 * for that. So it gets the reserve, which is there already.
 */
export function lendReserve(): void {
  const folder = FileSystemDirectoryHandle.prototype;
  const { getFileHandle, removeEntry } = folder;
  const isCheck = (name: string): boolean => name.startsWith('.opfs-sahpool-sync-check');
  folder.getFileHandle = function (name, options) {
    return getFileHandle.call(this, isCheck(name) ? NAME : name, options);
  };
  folder.removeEntry = async function (name, options) {
    if (!isCheck(name)) await removeEntry.call(this, name, options);
  };
}
