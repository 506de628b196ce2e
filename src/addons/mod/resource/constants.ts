import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the stored answers and files of file resources belong. */
export const ADDON_MOD_RESOURCE_COMPONENT = 'qzaModResource';

/** First part of the path of the screen. */
export const ADDON_MOD_RESOURCE_PAGE_NAME = 'mod_resource';

export const ADDON_MOD_RESOURCE_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModResource',
  modName: 'resource',
  component: ADDON_MOD_RESOURCE_COMPONENT,
  updatesNames: /^.*files$/,
};
