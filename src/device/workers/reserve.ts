/**
 * A file without useful content. On a full device, not even the existing databases can be opened, as that needs a
 * little room. Deleting this file then makes some.
 */
const NAME = 'reserve';
const SIZE = 1048576;

/** Creates the file if it doesn't exist and there is room for it. */
export async function keepReserve(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const file = await root.getFileHandle(NAME, { create: true });
  const access = await file.createSyncAccessHandle();
  try {
    if (access.getSize() < SIZE) access.write(new Uint8Array(SIZE), { at: 0 });
  } finally {
    access.close();
  }
}

/** Deletes the file. Answers whether it existed. */
export async function useReserve(): Promise<boolean> {
  const root = await navigator.storage.getDirectory();
  return root.removeEntry(NAME).then(
    () => true,
    () => false,
  );
}
