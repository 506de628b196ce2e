export { RECONNECT_PATH, SITES_PATH } from '@/core/services/navigator/own-pages';

/** Route of the page that asks for the address of a site. */
export const SITE_PATH = '/login/site';

export const CHANGE_PASSWORD_PATH = '/login/changepassword';
export const SITE_POLICY_PATH = '/login/sitepolicy';

/** Configuration key: 1 once the introduction has been seen. */
export const ONBOARDING_DONE = 'onboarding_done';

/** Configuration key: 1 once the user doesn't want the help for finding the QR code any more. */
export const FAQ_QRCODE_INFO_DONE = 'qrcode_info_done';

/** The app for the other edition of the platform. */
export const FERNWICK_APP_STORES = { android: 'com.fernwick.fernwickapp', ios: 'id0000000001' };

/** The website of the company that makes the platform. */
export const PLATFORM_WEBSITE = 'https://kestro.example';
