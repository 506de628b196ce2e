export const ADDON_BLOG_PAGE_NAME = 'blog';
/** By which the files and comments of entries are known. */
export const ADDON_BLOG_COMPONENT = 'blog';
export const ADDON_BLOG_ENTRIES_PER_PAGE = 10;
/** Names by which a site takes blogs out of profiles, and out of the user menu. */
export const ADDON_BLOG_FEATURE_NAME = 'CoreUserDelegate_AddonBlog:blogs';
export const ADDON_BLOG_MENU_FEATURE_NAME = 'CoreUserDelegate_AddonBlog:account';
