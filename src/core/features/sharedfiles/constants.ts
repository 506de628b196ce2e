/** Below it are the pages of the feature. */
export const CORE_SHAREDFILES_PAGE_NAME = 'sharedfiles';
export const CORE_SHAREDFILES_CHOOSE_SITE_PATH = `${CORE_SHAREDFILES_PAGE_NAME}/choosesite`;
