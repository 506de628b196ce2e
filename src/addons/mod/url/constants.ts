import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the stored answers about URL activities belong. */
export const ADDON_MOD_URL_COMPONENT = 'qzaModUrl';

/** First part of the path of the screen. */
export const ADDON_MOD_URL_PAGE_NAME = 'mod_url';

export const ADDON_MOD_URL_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModUrl',
  modName: 'url',
  component: ADDON_MOD_URL_COMPONENT,
  updatesNames: /^.*files$/,
};
