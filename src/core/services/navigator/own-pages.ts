// Where the app goes by itself. The other pages are known by the features that have them.

export const SITES_PATH = '/login/sites';

/** Route of the page that asks for the password of an expired session. */
export const RECONNECT_PATH = '/login/reconnect';
