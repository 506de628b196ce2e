/** Time before this begins to load files, in milliseconds, so that the first pages of the app load faster. */
const DELAY = 10000;

/** Time before the next attempt after a failure, in milliseconds. It doubles each time. */
const RETRY_DELAY = 60000;

/** Stores all files of the app on the device, so that the app starts and opens all its pages without a connection. */
export async function keepAppFiles(): Promise<void> {
  await wait(DELAY);
  const registration = await navigator.serviceWorker.ready;
  let delay = RETRY_DELAY;
  do {
    registration.active?.postMessage({ keepApp: performance.getEntriesByType('resource').map(({ name }) => name) });
    await wait(delay);
    // waits longer each time: on a full device, each attempt would load files that can't be stored
    delay *= 2;
  } while (!(await caches.match('/'))); // the start page is stored last
}

const wait = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time));
