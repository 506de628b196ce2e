import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const ADDON_MOD_FEEDBACK_COMPONENT = 'qzaModFeedback';
export const ADDON_MOD_FEEDBACK_PAGE_NAME = 'mod_feedback';
/** Name by which a site switches feedbacks off. */
export const ADDON_MOD_FEEDBACK_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModFeedback';
export const ADDON_MOD_FEEDBACK_SYNC_INTERVAL = 300000;
/** Number of entries on a page of the lists of responses and of people without a response. */
export const ADDON_MOD_FEEDBACK_PER_PAGE = 20;

/** A page of the form was sent, or waits on the device. */
export const ADDON_MOD_FEEDBACK_FORM_SUBMITTED = 'addon_mod_feedback_form_submitted';
export const ADDON_MOD_FEEDBACK_AUTO_SYNCED = 'addon_mod_feedback_autom_synced';

export const ADDON_MOD_FEEDBACK_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModFeedback',
  modName: 'feedback',
  component: ADDON_MOD_FEEDBACK_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^attemptsfinished|^attemptsunfinished$/,
};

export type AddonModFeedbackTab = 'overview' | 'analysis';

export interface AddonModFeedbackFormSubmittedData {
  feedbackId: number;
  /** The tab that the activity shows next. */
  tab: AddonModFeedbackTab;
  /** Whether the last page of the form waits on the device. */
  offline: boolean;
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_FEEDBACK_FORM_SUBMITTED]: AddonModFeedbackFormSubmittedData;
    [ADDON_MOD_FEEDBACK_AUTO_SYNCED]: CoreEventSiteData & { feedbackId: number; warnings: string[] };
  }
}
