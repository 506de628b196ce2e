/** A file without meaning. Even opening what there is takes a little room, and a full device has none: then this one goes. */
const NAME = 'reserve';
const SIZE = 1048576;

/** Puts some room aside, unless that is done already or there is none. */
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

/** Answers whether there was any room aside. */
export async function useReserve(): Promise<boolean> {
  const root = await navigator.storage.getDirectory();
  return root.removeEntry(NAME).then(() => true, () => false);
}
