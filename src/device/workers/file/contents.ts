import { ask } from '@/device/files/ask';
import type { PackedFolder } from '@/device/files/pack';
import { forgetFolder, getChildFile, getChildFolder, getChildren, getState, inWorkFolder, locate } from './folders';

type Write = (chunk: Uint8Array) => void;

/** Writes a file in pieces. It only appears at its path, and replaces an older file there, when it is complete. */
export async function writeFile<T>(path: string, fill: (write: Write) => Promise<T>): Promise<T> {
  return inWorkFolder(async (work, name) => {
    const file = await getChildFile(work, name, true);
    const result = await fillFile(file, fill);
    await place(file, path);
    return result;
  });
}

/** Moves a file to a path. Creates the folders of that path if needed. */
export async function place(file: FileSystemFileHandle, path: string): Promise<void> {
  const move = async (): Promise<void> => {
    const [folder, name] = await locate(path, true);
    await ask(file, () => file.move(folder, name));
  };
  await move().catch((error: DOMException) => {
    if (error.name !== 'NotFoundError') throw error;
    // the folder was deleted after it had been looked up
    forgetFolder();
    return move();
  });
}

/** Opens an existing file for writing. Until it is closed, nobody else can open it. */
export async function openFile(
  file: FileSystemFileHandle,
  append = false,
): Promise<{ write: Write; close(): void; undo(): void }> {
  const access = await ask(file, () => file.createSyncAccessHandle());
  const start = append ? access.getSize() : 0;
  // most files are new, and the call takes as long as writing a small file
  if (!append && access.getSize()) access.truncate(0);
  let position = start;
  return {
    write(chunk) {
      const written = access.write(chunk, { at: position });
      // when there is no room left, browsers may return a negative number, which arrives here as a very large one
      if (written !== chunk.length) throw new DOMException('The disk is full', 'QuotaExceededError');
      position += written;
    },
    close: () => access.close(),
    undo: () => access.truncate(start),
  };
}

export async function fillFile<T>(
  file: FileSystemFileHandle,
  fill: (write: Write) => Promise<T>,
  append = false,
): Promise<T> {
  const content = await openFile(file, append);
  try {
    return await fill(content.write);
  } catch (error) {
    content.undo();
    throw error;
  } finally {
    content.close();
  }
}

/** Moves the content of a folder into another one. Browsers can't move a whole folder. */
export async function moveContent(from: FileSystemDirectoryHandle, to: FileSystemDirectoryHandle): Promise<void> {
  await Promise.all(
    (await getChildren(from)).map(async (child) => {
      if (child.kind === 'directory') await moveContent(child, await getChildFolder(to, child.name, true));
      else await ask(child, () => child.move(to, child.name));
    }),
  );
}

/** Total size of all files in a folder, in bytes. */
export async function sizeOf(folder: FileSystemDirectoryHandle | PackedFolder): Promise<number> {
  const sizes = await Promise.all(
    (await getChildren(folder)).map(async (child) =>
      child.kind === 'directory' ? sizeOf(child) : (await getState(child)).size,
    ),
  );
  return sizes.reduce((total, size) => total + size, 0);
}
