import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the stored answers, files and last viewed items of content packages belong. */
export const ADDON_MOD_IMSCP_COMPONENT = 'qzaModImscp';

/** First part of the path of the screens. */
export const ADDON_MOD_IMSCP_PAGE_NAME = 'mod_imscp';

export const ADDON_MOD_IMSCP_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModImscp',
  modName: 'imscp',
  component: ADDON_MOD_IMSCP_COMPONENT,
  updatesNames: /^.*files$/,
};
