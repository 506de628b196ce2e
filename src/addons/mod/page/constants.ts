import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the stored answers and files of pages belong. */
export const ADDON_MOD_PAGE_COMPONENT = 'qzaModPage';

/** First part of the path of the screen. */
export const ADDON_MOD_PAGE_PAGE_NAME = 'mod_page';

export const ADDON_MOD_PAGE_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModPage',
  modName: 'page',
  component: ADDON_MOD_PAGE_COMPONENT,
  updatesNames: /^configuration$|^.*files$/,
};
