import { ask } from '@/device/files/ask';
import { FileError, FileErrorCode } from '@/device/files/errors';
import { findInPack, findInPacks, type PackedFile, type PackedFolder, type PackedItem } from '@/device/files/pack';
import { FILES_FOLDER, pathParts } from '@/device/files/paths';

const WORK_FOLDER = 'unfinished';

/**
 * Folders that have been looked up already, by path. Looking up each folder of a path takes as long as reading a small
 * file.
 */
const known = new Map<string, FileSystemDirectoryHandle>();

/** For so long, in milliseconds, packs are not looked up again. Only another tab could have changed them meanwhile. */
const TRUST = 1000;

/**
 * Packs that were used just now, by the path of their folder. Contents load dozens of their files at once, and finding
 * one takes several calls of the browser otherwise.
 */
const recent = new Map<string, { root: PackedFolder; beside: Set<string>; end: number }>();
/** Counts the changes, as a pack may have changed while it was being looked up. */
let changes = 0;

/** Must be called after every change. */
export function forgetRecentPacks(): void {
  changes++;
  recent.clear();
}

export async function getChildFolder(
  folder: FileSystemDirectoryHandle,
  name: string,
  create = false,
): Promise<FileSystemDirectoryHandle> {
  return ask(folder, (handle) => handle.getDirectoryHandle(name, { create }));
}

export async function getChildFile(
  folder: FileSystemDirectoryHandle,
  name: string,
  create = false,
): Promise<FileSystemFileHandle> {
  return ask(folder, (handle) => handle.getFileHandle(name, { create }));
}

type Child = FileSystemDirectoryHandle | FileSystemFileHandle;

export async function getChildren(folder: FileSystemDirectoryHandle): Promise<Child[]>;
export async function getChildren(folder: FileSystemDirectoryHandle | PackedFolder): Promise<(Child | PackedItem)[]>;
export async function getChildren(folder: FileSystemDirectoryHandle | PackedFolder): Promise<(Child | PackedItem)[]> {
  if ('children' in folder) return [...folder.children.values()];
  return ask(folder, async () => {
    const children: Child[] = [];
    for await (const child of folder.values()) children.push(child as Child);
    return children;
  });
}

export async function removeChild(folder: FileSystemDirectoryHandle, name: string): Promise<void> {
  await ask(folder, (handle) => handle.removeEntry(name, { recursive: true }));
}

/** Looks up a folder below the folder of the app's files. */
export async function getFolder(parts: string[], create = false): Promise<FileSystemDirectoryHandle> {
  const path = parts.join('/');
  let folder = known.get(path);
  if (folder) return folder;

  folder = parts.length
    ? await getChildFolder(await getFolder(parts.slice(0, -1), create), parts[parts.length - 1], create)
    : await getChildFolder(await navigator.storage.getDirectory(), FILES_FOLDER, true);
  known.set(path, folder);
  return folder;
}

/** Must be called when a folder has been deleted or moved. Without a path, all folders are looked up anew. */
export function forgetFolder(path?: string): void {
  for (const other of known.keys()) {
    if (path === undefined || `${other}/`.startsWith(`${path}/`)) known.delete(other);
  }
}

/** The folder that contains a file or folder, and the name in it. */
export async function locate(path: string, create = false): Promise<[folder: FileSystemDirectoryHandle, name: string]> {
  const parts = pathParts(path);
  const name = parts.pop();
  if (!name)
    throw new FileError(
      FileErrorCode.INVALID_MODIFICATION,
      'The folder of all files can be neither replaced nor deleted.',
    );
  return [await getFolder(parts, create), name];
}

/** Looks up the file or folder at a path. */
export async function find(path: string): Promise<FileSystemDirectoryHandle | FileSystemFileHandle | PackedItem> {
  const parts = pathParts(path);
  if (!parts.length) return getFolder([]);
  const packed = findInRecentPack(parts);
  if (packed) return packed;
  try {
    const [folder, name] = await locate(path);
    return await getChildFile(folder, name).catch((error: DOMException) => {
      if (error.name === 'TypeMismatchError') return getChildFolder(folder, name);
      throw error;
    });
  } catch (error) {
    const found = await findPacked(path);
    if (found) return found.item;
    throw error;
  }
}

function findInRecentPack(parts: string[]): PackedItem | undefined {
  for (let depth = parts.length - 1; depth >= 0; depth--) {
    const path = parts.slice(0, depth).join('/');
    const pack = recent.get(path);
    if (pack && pack.end < Date.now()) recent.delete(path);
    else if (pack) return pack.beside.has(parts[depth]) ? undefined : findInPack(pack.root, parts.slice(depth));
  }
  return undefined;
}

/**
 * Looks up what the packs around a path have there.
 *
 * @param withOwn Whether a pack in the folder with this path counts as well.
 * @returns `folder` is the path of the folder to which the pack belongs.
 */
export async function findPacked(
  path: string,
  withOwn = false,
): Promise<{ item: PackedItem; folder: string } | undefined> {
  const parts = pathParts(path);
  const state = changes;
  const folders = [await getFolder([])];
  try {
    while (folders.length < parts.length + (withOwn ? 1 : 0))
      folders.push(await getFolder(parts.slice(0, folders.length)));
  } catch {
    // the other folders of the path don't exist, or exist in a pack only
  }
  const packed = await findInPacks(folders, parts);
  if (!packed) return undefined;
  const folder = parts.slice(0, packed.depth).join('/');
  if (!recent.has(folder)) {
    const beside = new Set((await getChildren(folders[packed.depth])).map(({ name }) => name));
    if (state === changes) recent.set(folder, { root: packed.root, beside, end: Date.now() + TRUST });
  }
  return { item: packed.item, folder };
}

/** The size of a file and the time of its last change. For packed files, the browser doesn't have to be asked. */
export async function getState(file: FileSystemFileHandle | PackedFile): Promise<Pick<File, 'size' | 'lastModified'>> {
  return 'size' in file ? file : ask(file, () => file.getFile());
}

/** The content of a file at this moment. The browser reads it when it is used. */
export async function readFile(path: string): Promise<File> {
  const item = await find(path);
  if (item.kind === 'directory') throw new FileError(FileErrorCode.WRONG_KIND, `"${path}" is a folder.`);
  return ask(item, () => item.getFile());
}

// Files are written to a separate folder and moved to their path when they are complete. There, each worker has a
// folder of its own and holds a lock with the same name. Folders without a lock are left over from an app that was
// ended, and are deleted.
const workFolder = (async () => {
  const work = await getChildFolder(await navigator.storage.getDirectory(), WORK_FOLDER, true);
  const own = crypto.randomUUID();
  await new Promise<void>((got) => void navigator.locks.request(own, () => new Promise(() => got())));
  for (const { name } of await getChildren(work)) {
    void navigator.locks.request(name, { ifAvailable: true }, async (lock) => {
      if (lock) await removeChild(work, name).catch(() => undefined); // if this fails, the next start tries again
    });
  }
  return getChildFolder(work, own, true);
})();
let count = 0;

/**
 * Calls a function with a new name in the folder for unfinished files. If the function fails, deletes the file or
 * folder with that name.
 */
export async function inWorkFolder<T>(
  work: (folder: FileSystemDirectoryHandle, name: string) => Promise<T>,
): Promise<T> {
  const folder = await workFolder;
  const name = String(count++);
  try {
    return await work(folder, name);
  } catch (error) {
    await removeChild(folder, name).catch(() => undefined); // may fail because the file was not created yet
    throw error;
  }
}
