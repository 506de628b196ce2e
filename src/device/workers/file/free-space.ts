/** What downloads leave for the databases, with all that people write, in bytes. */
const KEPT_FREE = 50_000_000;

export async function freeSpace(): Promise<number> {
  const { quota = 0, usage = 0 } = await navigator.storage.estimate();
  return Math.max(quota - usage, 0);
}

/**
 * How large a download may get. One of which nobody has said how much will come may never end, as a picture in somebody's text that was
 * made to fill the device: it gets only a part of the room.
 */
export async function getDownloadLimit(total?: number): Promise<number> {
  const room = await freeSpace();
  return (total === undefined ? room / 4 : room) - KEPT_FREE;
}
