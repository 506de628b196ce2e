import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

// The data model uses this file outside of the app as well, so it imports nothing but types.

/** The component to which the stored answers, files and sync blocks of packages belong. */
export const ADDON_MOD_SCORM_COMPONENT = 'qzaModScorm';

/** First part of the path of the pages. */
export const ADDON_MOD_SCORM_PAGE_NAME = 'mod_scorm';

/** By which a site switches packages off. */
export const ADDON_MOD_SCORM_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModScorm';

/** Told when attempts made offline were sent in the background. */
export const ADDON_MOD_SCORM_AUTO_SYNCED = 'addon_mod_scorm_autom_synced';

/** Time after which a package is due to be synced again, in milliseconds. */
export const ADDON_MOD_SCORM_SYNC_INTERVAL = 300000;

export const ADDON_MOD_SCORM_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModScorm',
  modName: 'scorm',
  component: ADDON_MOD_SCORM_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^tracks$/,
};

/** What happens while a package plays. All tell `AddonModScormPlayEventData`. */
export enum AddonModScormPlayEvent {
  LAUNCH_NEXT_SCO = 'addon_mod_scorm_launch_next_sco',
  LAUNCH_PREV_SCO = 'addon_mod_scorm_launch_prev_sco',
  UPDATE_TOC = 'addon_mod_scorm_update_toc',
  GO_OFFLINE = 'addon_mod_scorm_go_offline',
  DATA_SENT = 'addon_mod_scorm_data_sent',
}

/** How an attempt is played. */
export enum AddonModScormMode {
  BROWSE = 'browse',
  NORMAL = 'normal',
  REVIEW = 'review',
}

/** What makes the score of an attempt. */
export enum AddonModScormGradeMethod {
  SCOES = 0,
  HIGHEST = 1,
  AVERAGE = 2,
  SUM = 3,
}

/** Which attempts make the grade. */
export enum AddonModScormGradedAttempt {
  HIGHEST = 0,
  AVERAGE = 1,
  FIRST = 2,
  LAST = 3,
}

/** When the user has to begin anew. */
export enum AddonModScormForceAttempt {
  NO = 0,
  ON_COMPLETE = 1,
  ALWAYS = 2,
}

/** When the player opens without the activity's own page. */
export enum AddonModScormSkipView {
  NEVER = 0,
  FIRST = 1,
  ALWAYS = 2,
}
