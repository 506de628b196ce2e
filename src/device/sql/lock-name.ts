/** Name of the lock for the databases. Only one page can have it, and the app runs in that page. */
export const DATABASES_LOCK = 'databases';

/** Event of the document: another tab is about to take over the databases. Listeners can still write to them. */
export const HANDING_OVER = 'handingover';
