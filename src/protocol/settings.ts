/** What each call says about itself, beside the function's own parameters. */
export const SETTING_PREFIX = 'kestrowssetting';

/** The name of the field with the user's token. */
export const TOKEN_FIELD = 'kestrowstoken';

/** Whether the site applies its text filters to the answer: "true" or "false". */
export const FILTER_SETTING = 'kestrowssettingfilter';

/** Whether the site rewrites the addresses of files for the app: "true" or "false". */
export const FILE_URL_SETTING = 'kestrowssettingfileurl';

/** The language of the answer, as "pt_br". */
export const LANGUAGE_SETTING = 'kestrowssettinglang';

/** Asks an open function without the browser's session, for sites that refuse to start one. */
export const NO_SESSION_FIELD = 'kestrowsnosession';
