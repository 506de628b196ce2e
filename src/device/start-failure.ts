/** Name of the cache with the files of the app, see workers/app-files.ts. */
const CACHE = 'app';

/** Set when this has loaded the page again, so that it doesn't do so for ever. */
const TRIED_KEY = 'start-tried-again';

/**
 * Called when a file that the app needs for its start is missing. Either the start page belongs to an older version
 * than the files on the server, or the connection was lost. Loads the current start page. If that doesn't help, shows a
 * message instead of the splash screen.
 */
export async function recoverStart(): Promise<void> {
  const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  const hasTried = navigation?.type === 'reload' && !!sessionStorage.getItem(TRIED_KEY);
  // the next reload is the user's, who wants to know whether the server has the whole app by now
  sessionStorage.removeItem(TRIED_KEY);
  if (!hasTried && (await loadAnew())) return;

  const message = document.getElementById('start-failed')!;
  message.hidden = false;
  message.querySelector('button')!.onclick = async () => {
    // without a connection, the browser's own error page tells the user what is wrong
    if (!(await loadAnew())) location.reload();
  };
}

/**
 * Loads the start page and the scripts from the server, ignoring all copies in the browser and on the device. Answers
 * whether the server could be reached.
 */
async function loadAnew(): Promise<boolean> {
  const page = await fetch('/', { cache: 'reload' }).catch(() => undefined);
  if (!page?.ok) return false;
  await globalThis.caches?.delete(CACHE);
  // Browsers keep a script for a year, even if the server had only a part of it.
  const used = performance.getEntriesByType('resource').map(({ name }) => name);
  const scripts = used.filter((url) => /-[A-Z\d]{8}\.(?:js|css)$/.test(url));
  await Promise.allSettled(scripts.map(async (url) => (await fetch(url, { cache: 'reload' })).arrayBuffer()));
  sessionStorage.setItem(TRIED_KEY, '1');
  location.reload();
  return true;
}
