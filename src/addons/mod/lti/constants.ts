import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the stored answers about external tools belong. */
export const ADDON_MOD_LTI_COMPONENT = 'qzaModLti';

/** First part of the path of the screen. */
export const ADDON_MOD_LTI_PAGE_NAME = 'mod_lti';

export const ADDON_MOD_LTI_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModLti',
  modName: 'lti',
  component: ADDON_MOD_LTI_COMPONENT,
};
