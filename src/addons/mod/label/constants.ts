import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the stored answers and files of labels belong. */
export const ADDON_MOD_LABEL_COMPONENT = 'qzaModLabel';

export const ADDON_MOD_LABEL_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModLabel',
  modName: 'label',
  component: ADDON_MOD_LABEL_COMPONENT,
  updatesNames: /^.*files$/,
};
