/** Prefix of the fields that describe a call. All other fields are parameters of the function. */
export const SETTING_PREFIX = 'kestrowssetting';

/** Name of the field with the user's token. */
export const TOKEN_FIELD = 'kestrowstoken';

/** Whether the site applies its text filters to the answer: "true" or "false". */
export const FILTER_SETTING = 'kestrowssettingfilter';

/** Whether the site changes the addresses of files so that the app can load them: "true" or "false". */
export const FILE_URL_SETTING = 'kestrowssettingfileurl';

/** Language of the answer, such as "pt_br". */
export const LANGUAGE_SETTING = 'kestrowssettinglang';

/** Calls a function that needs no token without starting a session, as some sites refuse to start one. */
export const NO_SESSION_FIELD = 'kestrowsnosession';
