/*
 * Names and settings that the survey code shares, with the typed payload of the event that reports
 * a finished sync.
 */
import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const ADDON_MOD_SURVEY_COMPONENT = 'qzaModSurvey';
export const ADDON_MOD_SURVEY_PAGE_NAME = 'mod_survey';
export const ADDON_MOD_SURVEY_SYNC_INTERVAL = 300000;
export const ADDON_MOD_SURVEY_AUTO_SYNCED = 'addon_mod_survey_autom_synced';

/**
 * The pattern takes 'configuration' and 'answers' only as whole names, but any name that ends in
 * 'files', such as 'introfiles'.
 */
export const ADDON_MOD_SURVEY_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModSurvey',
  modName: 'survey',
  component: ADDON_MOD_SURVEY_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^answers$/,
};

export interface AddonModSurveySyncedData {
  surveyId: number;
  userId: number;
  warnings: string[];
}

/**
 * Ties the payload type to the event name.
 */
declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_SURVEY_AUTO_SYNCED]: CoreEventSiteData & AddonModSurveySyncedData;
  }
}
