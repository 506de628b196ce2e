import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the stored answers, files and last viewed chapters of books belong. */
export const ADDON_MOD_BOOK_COMPONENT = 'qzaModBook';

/** First part of the path of the screens. */
export const ADDON_MOD_BOOK_PAGE_NAME = 'mod_book';

export const ADDON_MOD_BOOK_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModBook',
  modName: 'book',
  component: ADDON_MOD_BOOK_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^entries$/,
};

/** How the titles of chapters are marked. Other values mark nothing, but set subchapters apart. */
export enum AddonModBookNumbering {
  /** Nor are subchapters set apart. */
  NONE = 0,
  NUMBERS = 1,
  BULLETS = 2,
}

/** The value of `navstyle` for books without buttons to turn the page. */
export const ADDON_MOD_BOOK_NO_NAVIGATION = 0;
