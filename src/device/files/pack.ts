import { ask } from './ask';
import { PACK } from './paths';

// A pack is one file that holds all files of an archive, one after the other and not compressed. Browsers need several
// milliseconds for each file that they create, and learning packages consist of thousands. The pack lies in the folder
// to which its files belong. What lies beside it was written later, and counts more than a packed file with the same
// path.

/** Stands behind the last file in a pack. */
export interface PackIndex {
  /** Where each file begins, and how long it is, in bytes. A path that ends with "/" is that of a folder. */
  files: [path: string, start: number, size: number][];
  /** MIME types by extension. */
  types: [extension: string, type: string][];
}

/** Length of the number that ends a pack: the length of the index. In bytes. */
export const INDEX_LENGTH_SIZE = 4;

export interface PackedFile {
  readonly kind: 'file';
  readonly name: string;
  readonly size: number;
  readonly lastModified: number;
  /** Its content is only read from the pack when it is used. */
  getFile(): Promise<File>;
}

export interface PackedFolder {
  readonly kind: 'directory';
  readonly name: string;
  readonly children: Map<string, PackedItem>;
}

export type PackedItem = PackedFile | PackedFolder;

/** In bytes. Indexes are hardly ever longer, so that a single read is enough. */
const USUAL_INDEX_SIZE = 65536;

/** What the last pack in a folder contains, by the path of the folder. */
const opened = new Map<string, { pack: File; root: Promise<PackedFolder> }>();

/**
 * Finds a file or folder in one of the packs around it.
 *
 * @param folders The existing folders on the way to the item, beginning with that in which its path begins.
 * @returns `depth` is the position of the pack's folder in `folders`.
 */
export async function findInPacks(
  folders: FileSystemDirectoryHandle[],
  parts: string[],
): Promise<{ item: PackedItem; depth: number; root: PackedFolder } | undefined> {
  for (let depth = folders.length - 1; depth >= 0; depth--) {
    const root = await openPack(folders[depth], parts.slice(0, depth).join('/'));
    const item = root && findInPack(root, parts.slice(depth));
    if (item) return { item, depth, root };
  }
  return undefined;
}

export function findInPack(root: PackedFolder, parts: string[]): PackedItem | undefined {
  let item: PackedItem | undefined = root;
  for (const part of parts) item = item?.kind === 'directory' ? item.children.get(part) : undefined;
  return item;
}

async function openPack(folder: FileSystemDirectoryHandle, path: string): Promise<PackedFolder | undefined> {
  const handle = await ask(folder, () => folder.getFileHandle(PACK)).catch((error: DOMException) => {
    if (error.name === 'NotFoundError') return undefined;
    throw error;
  });
  if (!handle) return undefined;

  const pack = await ask(handle, () => handle.getFile());
  const last = opened.get(path);
  if (last?.pack.size === pack.size && last.pack.lastModified === pack.lastModified) return last.root;

  // several files are often requested at the same time
  const root = readIndex(pack).then((index) => toFolder(pack, index));
  opened.set(path, { pack, root });
  root.catch(() => opened.delete(path));
  return root;
}

async function readIndex(pack: File): Promise<PackIndex> {
  const last = await pack.slice(-USUAL_INDEX_SIZE).arrayBuffer();
  const end = last.byteLength - INDEX_LENGTH_SIZE;
  const length = new DataView(last).getUint32(end);
  const index =
    length > end
      ? await pack.slice(-INDEX_LENGTH_SIZE - length, -INDEX_LENGTH_SIZE).text()
      : new TextDecoder().decode(new Uint8Array(last, end - length, length));
  return JSON.parse(index) as PackIndex;
}

function toFolder(pack: File, { files, types }: PackIndex): PackedFolder {
  const { lastModified } = pack;
  const typeOf = new Map(types);
  const root: PackedFolder = { kind: 'directory', name: '', children: new Map() };
  for (const [path, start, size] of files) {
    const parts = path.split('/');
    const name = parts.pop()!;
    let folder = root;
    for (const part of parts) {
      let child = folder.children.get(part);
      if (child?.kind !== 'directory') {
        child = { kind: 'directory', name: part, children: new Map() };
        folder.children.set(part, child);
      }
      folder = child;
    }
    if (!name) continue;
    const type = typeOf.get(extensionOf(name)) ?? '';
    folder.children.set(name, {
      kind: 'file',
      name,
      size,
      lastModified,
      getFile: async () => new File([pack.slice(start, start + size)], name, { type, lastModified }),
    });
  }
  return root;
}

/** The part of a name or path that tells the type of the file. */
export function extensionOf(name: string): string {
  return /\.([\w-]+)$/.exec(name)?.[1].toLowerCase() ?? '';
}
