/**
 * Ends a worker when the browser puts its page aside for the way back. Safari would keep the worker with the page, and the
 * databases and files that the worker has open: the app could not use them when it is opened anew.
 */
export function endWithPage(worker: Worker): void {
  addEventListener('pagehide', ({ persisted }) => { if (persisted) worker.terminate(); });
}
