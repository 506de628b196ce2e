/** The lock that the page holds in which the app runs. Only one at a time has the databases. */
export const DATABASES_LOCK = 'databases';
