import type { ArchiveTarget, ContentWriter } from '@/device/files/archive';
import { ask } from '@/device/files/ask';
import { extensionOf, INDEX_LENGTH_SIZE, type PackIndex } from '@/device/files/pack';
import { PACK, pathParts } from '@/device/files/paths';
import { openFile } from './contents';
import { getChildFile, getChildFolder, inWorkFolder, removeChild } from './folders';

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
  const add = async (parts: string[]): Promise<ContentWriter> => {
    const name = apart && parts.length > 1 ? parts.shift()! : '';
    let pack = packs.get(name);
    if (!pack) packs.set(name, (pack = createPack(name ? getChildFolder(root, name, true) : root)));
    return (await pack).add(parts.join('/'));
  };
  try {
    await fill({
      lanes: 1,
      makeFolder: async (path) => void (await add([...pathParts(path), ''])),
      open: (path) => add(pathParts(path)),
    });
    for (const pack of packs.values()) await (await pack).finish();
  } finally {
    for (const pack of await Promise.allSettled(packs.values())) if (pack.status === 'fulfilled') pack.value.close();
  }
}

async function createPack(folder: FileSystemDirectoryHandle | Promise<FileSystemDirectoryHandle>): Promise<OpenPack> {
  const { write, close } = await openFile(await getChildFile(await folder, PACK, true));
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
    },
    close,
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
