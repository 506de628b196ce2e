/** First part of the paths of this feature's pages. */
export const CORE_SHAREDFILES_PAGE_NAME = 'sharedfiles';
export const CORE_SHAREDFILES_CHOOSE_SITE_PATH = `${CORE_SHAREDFILES_PAGE_NAME}/choosesite`;
