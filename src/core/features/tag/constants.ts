/** Name of the pages of tags, and of their tab in the main menu. */
export const CORE_TAG_PAGE_NAME = 'tag';
