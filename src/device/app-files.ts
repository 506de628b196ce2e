/** The app's first pages have the line for themselves for so long, in milliseconds. */
const DELAY = 10000;

/** Keeps the app itself on the device: it has to start, and to open each of its pages, without a line. */
export async function keepAppFiles(): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, DELAY));
  const { active } = await navigator.serviceWorker.ready;
  active?.postMessage({ keepApp: performance.getEntriesByType('resource').map(({ name }) => name) });
}
