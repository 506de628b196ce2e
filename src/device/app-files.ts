/** The app's first pages have the line for themselves for so long, in milliseconds. */
const DELAY = 10000;

/** The line may break while the app comes to the device. So long after, what is still missing is asked for again: then ever more rarely. */
const RETRY_DELAY = 60000;

/** Keeps the app itself on the device: it has to start, and to open each of its pages, without a line. */
export async function keepAppFiles(): Promise<void> {
  await wait(DELAY);
  const registration = await navigator.serviceWorker.ready;
  let delay = RETRY_DELAY;
  do {
    registration.active?.postMessage({ keepApp: performance.getEntriesByType('resource').map(({ name }) => name) });
    await wait(delay);
    delay *= 2; // on a full device, each attempt loads files for nothing
  } while (!await caches.match('/')); // which comes last; a version that is there may wait for the next one until the next start
}

const wait = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time));
