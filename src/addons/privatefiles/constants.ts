/** Name of the feature's page. */
export const ADDON_PRIVATEFILES_PAGE_NAME = 'private';

/** The components to which the downloaded files of the two roots belong. */
export const PRIVATE_FILES_COMPONENT = 'qzaFilesMy';
export const SITE_FILES_COMPONENT = 'qzaFilesSite';
