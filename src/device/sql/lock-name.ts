/** The lock that the page holds in which the app runs. Only one at a time has the databases. */
export const DATABASES_LOCK = 'databases';

/** Event of the document: this page is about to lose the databases to another tab, and can still write. */
export const HANDING_OVER = 'handingover';
