/** Calls a function with the token of the user. The name of the function follows as the last part of the path. */
export const CALL_PATH = '/webservice/call';

/** Calls a function that doesn't need a token. Sites only have a few of these. */
export const OPEN_PATH = '/webservice/open';

/** Uploads files to the draft area of the user. */
export const UPLOAD_PATH = '/webservice/upload';

/** Returns a token for a user name and a password. Also used for checking whether an address is that of a site. */
export const TOKEN_PATH = '/login/token.php';

/** Starts a login in the browser. At the end, the browser opens an address with the scheme of the app. */
export const LAUNCH_PATH = '/admin/tool/mobile/launch.php';

/** Opens a page of the site and logs the user in with a key. */
export const AUTO_LOGIN_PATH = '/admin/tool/mobile/autologin.php';

/** Files of the site, for browsers in which the user is logged in. */
export const FILE_PATH = '/pluginfile.php';

/** The same files, for requests with the parameter `token`. */
export const TOKEN_FILE_PATH = '/webservice/pluginfile.php';

/** The same files, with the private access key of the user as the next part of the path. */
export const KEY_FILE_PATH = '/tokenpluginfile.php';

export const THEME_IMAGE_PATH = '/theme/image.php';

/** Placeholder in edited texts. It stands for the address of the files that belong to the text. */
export const AREA_FILES_PLACEHOLDER = '@@AREAFILES@@';
