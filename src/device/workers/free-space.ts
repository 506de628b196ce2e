/** How much more the browser lets the app store, in bytes. */
export async function freeSpace(): Promise<number> {
  const { quota = 0, usage = 0 } = await navigator.storage.estimate();
  return Math.max(quota - usage, 0);
}
