/** Calls a function with the user's token; the function's name is the last part of the path. */
export const CALL_PATH = '/webservice/call';

/** Calls one of the few functions that a site offers to everybody. */
export const OPEN_PATH = '/webservice/open';

/** Takes files into the user's draft area. */
export const UPLOAD_PATH = '/webservice/upload';

/** Gives a token for a user name and a password, and tells whether there is a site at all. */
export const TOKEN_PATH = '/login/token.php';

/** Starts a log-in in the browser, which ends at an address of the app's own scheme. */
export const LAUNCH_PATH = '/admin/tool/mobile/launch.php';

/** Opens a page of the site for a user who holds a key instead of a session. */
export const AUTO_LOGIN_PATH = '/admin/tool/mobile/autologin.php';

/** A file, for a browser with a session. */
export const FILE_PATH = '/pluginfile.php';

/** The same file, for a token given as `token`. */
export const TOKEN_FILE_PATH = '/webservice/pluginfile.php';

/** The same file, for the user's private access key, which follows as the first part of the path. */
export const KEY_FILE_PATH = '/tokenpluginfile.php';

export const THEME_IMAGE_PATH = '/theme/image.php';

/** Stands in edited texts for the address of the files that belong to them. */
export const AREA_FILES_PLACEHOLDER = '@@AREAFILES@@';
