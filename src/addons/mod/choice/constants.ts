/*
 * Holds the values that the rest of the code for choices shares: the component name, the sync
 * interval, the name of the event that tells of a sync, and the settings that the prefetch handler
 * copies onto itself. The module declaration at the end adds the payload of that event to the
 * app's event types.
 */
import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const ADDON_MOD_CHOICE_COMPONENT = 'qzaModChoice';
export const ADDON_MOD_CHOICE_PAGE_NAME = 'mod_choice';
export const ADDON_MOD_CHOICE_SYNC_INTERVAL = 300000;
export const ADDON_MOD_CHOICE_AUTO_SYNCED = 'addon_mod_choice_autom_synced';

export const ADDON_MOD_CHOICE_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModChoice',
  modName: 'choice',
  component: ADDON_MOD_CHOICE_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^answers$/,
};

/** When students see the results. */
export enum AddonModChoiceShowResults {
  NOT = 0,
  AFTER_ANSWER = 1,
  AFTER_CLOSE = 2,
  ALWAYS = 3,
}

export interface AddonModChoiceSyncedData {
  choiceId: number;
  userId: number;
  warnings: string[];
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_CHOICE_AUTO_SYNCED]: CoreEventSiteData & AddonModChoiceSyncedData;
  }
}
