import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the stored answers and files of folders belong. */
export const ADDON_MOD_FOLDER_COMPONENT = 'qzaModFolder';

/** First part of the path of the screens. */
export const ADDON_MOD_FOLDER_PAGE_NAME = 'mod_folder';

export const ADDON_MOD_FOLDER_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModFolder',
  modName: 'folder',
  component: ADDON_MOD_FOLDER_COMPONENT,
  updatesNames: /^.*files$/,
};
