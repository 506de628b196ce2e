/**
 * Ends a worker when the user leaves the page. Safari keeps such a page with its workers in memory, for the back
 * button. The worker would keep its databases and files open, and the app could not use them when it is opened again.
 */
export function endWithPage(worker: Worker): void {
  addEventListener('pagehide', ({ persisted }) => {
    if (persisted) worker.terminate();
  });
}
