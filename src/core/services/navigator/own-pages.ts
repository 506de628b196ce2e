// The pages that the app opens by itself. The paths of all other pages are only known to their features.

export const SITES_PATH = '/login/sites';

/** Path of the page for logging in again after a session has ended. */
export const RECONNECT_PATH = '/login/reconnect';
