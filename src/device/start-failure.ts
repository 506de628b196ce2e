/** Where the device keeps the app: see workers/app-files.ts. */
const CACHE = 'app';

/**
 * A part that the start needs is missing: the start page is older than the files on the server, or the line has broken.
 * Loads the page that the server has now. When that doesn't help, a message takes the place of the splash screen.
 */
export async function recoverStart(): Promise<void> {
  const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (navigation?.type !== 'reload' && await loadAnew()) return;

  const message = document.getElementById('start-failed')!;
  message.hidden = false;
  message.querySelector('button')!.onclick = async () => {
    if (!await loadAnew()) location.reload(); // the browser says what is wrong with the line
  };
}

/** Goes past what the browser, a proxy and the device itself have kept of the app. Answers whether the server could be reached. */
async function loadAnew(): Promise<boolean> {
  const page = await fetch('/', { cache: 'reload' }).catch(() => undefined);
  if (!page?.ok) return false;
  await globalThis.caches?.delete(CACHE);
  location.reload();
  return true;
}
