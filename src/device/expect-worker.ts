/** How long a worker may take to start after the scripts of the page have run, in milliseconds. */
const PATIENCE = 10000;

/**
 * Loads the page once more if a worker doesn't start. When the process of the service worker ends, as it can with another
 * tab, the browser may forget a worker's script that it was just asking for, and the app would wait forever.
 *
 * The worker has to send a message as soon as it runs.
 */
export function expectWorker(worker: Worker): void {
  let hasStarted = false;
  worker.addEventListener('message', () => (hasStarted = true), { once: true });
  const check = (): void => {
    const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
    const isStarting = !!document.getElementById('splash-screen'); // later, something could be lost
    const isExplained = !!document.querySelector('.start-problem:not([hidden])'); // somebody may be reading it
    if (
      !hasStarted &&
      isStarting &&
      !isExplained &&
      navigator.serviceWorker?.controller &&
      navigation?.type !== 'reload'
    )
      location.reload();
  };
  const wait = (): unknown => setTimeout(check, PATIENCE);
  // On a slow device or line, the scripts of the page alone may take longer than that. Doesn't wait for the event "load",
  // as Firefox waits for workers with it.
  if (document.readyState === 'loading') addEventListener('DOMContentLoaded', wait, { once: true });
  else wait();
}
