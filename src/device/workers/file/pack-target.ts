import type { ArchiveTarget, ContentWriter } from '@/device/files/archive';
import { ask } from '@/device/files/ask';
import { extensionOf, INDEX_LENGTH_SIZE, type PackIndex } from '@/device/files/pack';
import { PACK, pathParts } from '@/device/files/paths';
import { openFile } from './contents';
import { getChildFile, getChildFolder, inWorkFolder, removeChild } from './folders';

/**
 * Files are gathered until there are so many bytes, as each call for the disk takes longer than the work for a small
 * file.
 */
const PIECE_SIZE = 65536;

/** A pack that is being written. Its files are written one after the other. */
interface OpenPack {
  add(path: string): ContentWriter;
  finish(): Promise<void>;
  close(): void;
}

/**
 * Has an archive written to a folder as one pack.
 *
 * @param apart Whether each folder of the archive gets a pack of its own, so that it can be moved.
 */
export async function fillPacks(
  root: FileSystemDirectoryHandle,
  apart: boolean,
  fill: (target: ArchiveTarget) => Promise<void>,
): Promise<void> {
  const packs = new Map<string, Promise<OpenPack>>();
  const open = (name: string): Promise<OpenPack> => {
    const pack = packs.get(name) ?? createPack(name ? getChildFolder(root, name, true) : root);
    packs.set(name, pack);
    return pack;
  };
  const locate = (parts: string[]): [pack: string, path: string] =>
    apart && parts.length > 1 ? [parts[0], parts.slice(1).join('/')] : ['', parts.join('/')];
  const add = async (parts: string[]): Promise<ContentWriter> => {
    const [pack, path] = locate(parts);
    return (await open(pack)).add(path);
  };
  const toParts = (path: string): string[] => [...pathParts(path), ...(path.endsWith('/') ? [''] : [])];
  try {
    await fill({
      lanes: 1,
      // creating a pack is mostly waiting for the browser, so that all are created at once
      prepare: (paths) => paths.forEach((path) => void open(locate(toParts(path))[0]).catch(() => undefined)),
      makeFolder: async (path) => void (await add([...pathParts(path), ''])),
      open: (path) => add(pathParts(path)),
    });
    for (const pack of packs.values()) await (await pack).finish();
  } finally {
    for (const pack of await Promise.allSettled(packs.values())) if (pack.status === 'fulfilled') pack.value.close();
  }
}

async function createPack(folder: FileSystemDirectoryHandle | Promise<FileSystemDirectoryHandle>): Promise<OpenPack> {
  const file = await openFile(await getChildFile(await folder, PACK, true));
  const piece = new Uint8Array(PIECE_SIZE);
  let gathered = 0;
  const flush = (): void => {
    if (gathered) file.write(piece.subarray(0, gathered));
    gathered = 0;
  };
  const write = (chunk: Uint8Array): void => {
    if (gathered + chunk.length > PIECE_SIZE) flush();
    if (chunk.length > PIECE_SIZE) return file.write(chunk);
    piece.set(chunk, gathered);
    gathered += chunk.length;
  };
  const files: PackIndex['files'] = [];
  let end = 0;
  return {
    add(path) {
      const entry: PackIndex['files'][number] = [path, end, 0];
      files.push(entry);
      return {
        write(chunk) {
          write(chunk);
          end += chunk.length;
          entry[2] += chunk.length;
        },
        close: () => undefined,
      };
    },
    async finish() {
      const extensions = new Set(files.map(([path]) => extensionOf(path)));
      const types = await Promise.all(
        [...extensions].map(async (extension) => [extension, await typeOf(extension)] as const),
      );
      const index = new TextEncoder().encode(JSON.stringify({ files, types }));
      write(index);
      const length = new DataView(new ArrayBuffer(INDEX_LENGTH_SIZE));
      length.setUint32(0, index.length);
      write(new Uint8Array(length.buffer));
      flush();
    },
    close: file.close,
  };
}

const types = new Map<string, string>();

/** The type that the browser gives to files with this extension. It only tells that of a real file. */
async function typeOf(extension: string): Promise<string> {
  const known = types.get(extension);
  if (known !== undefined) return known;
  return inWorkFolder(async (work, name) => {
    const file = await getChildFile(work, `${name}.${extension}`, true);
    const { type } = await ask(file, () => file.getFile());
    await removeChild(work, file.name);
    types.set(extension, type);
    return type;
  });
}
