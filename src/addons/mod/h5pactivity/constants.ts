import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';

/** The component to which stored answers and files belong. */
export const ADDON_MOD_H5PACTIVITY_COMPONENT = 'qzaModH5PActivity';
/** The component to which results and states belong, on the site. */
export const ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT = 'mod_h5pactivity';
/** The state of a content as a whole. */
export const ADDON_MOD_H5PACTIVITY_STATE_ID = 'state';
export const ADDON_MOD_H5PACTIVITY_PAGE_NAME = 'mod_h5pactivity';
export const ADDON_MOD_H5PACTIVITY_SYNC_INTERVAL = 300000;
export const ADDON_MOD_H5PACTIVITY_AUTO_SYNCED = 'addon_mod_h5pactivity_autom_synced';

export const ADDON_MOD_H5PACTIVITY_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModH5PActivity',
  modName: 'h5pactivity',
  component: ADDON_MOD_H5PACTIVITY_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^tracks$|^usertracks$/,
};

/** Which attempts give the grade. */
export enum AddonModH5PActivityGradeMethod {
  MANUAL = 0,
  HIGHEST_ATTEMPT = 1,
  AVERAGE_ATTEMPT = 2,
  LAST_ATTEMPT = 3,
  FIRST_ATTEMPT = 4,
}

export interface AddonModH5PActivitySyncedData {
  contextId: number;
  warnings: string[];
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_H5PACTIVITY_AUTO_SYNCED]: CoreEventSiteData & AddonModH5PActivitySyncedData;
  }
}
