import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** Under this name, the app keeps files of assignments, the sync blocks edits, and stored answers are found. */
export const ADDON_MOD_ASSIGN_COMPONENT = 'qzaModAssign';

/** First part of the path of the assignments' pages. */
export const ADDON_MOD_ASSIGN_PAGE_NAME = 'mod_assign';

/** Name by which a site switches assignments off. */
export const ADDON_MOD_ASSIGN_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModAssign';

/** Time after which an assignment is due to be synced again, in milliseconds. */
export const ADDON_MOD_ASSIGN_SYNC_INTERVAL = 300000;

/** The user has saved work, on the site or on the device. */
export const ADDON_MOD_ASSIGN_SUBMISSION_SAVED_EVENT = 'addon_mod_assign_submission_saved';
export const ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT = 'addon_mod_assign_submitted_for_grading';
/** A teacher has graded somebody, or the site has refused the grade. */
export const ADDON_MOD_ASSIGN_GRADED_EVENT = 'addon_mod_assign_graded';
/** The time of a timed attempt has begun to run. */
export const ADDON_MOD_ASSIGN_STARTED_EVENT = 'addon_mod_assign_started';

/** Offline work was sent in the background. */
export const ADDON_MOD_ASSIGN_AUTO_SYNCED = 'addon_mod_assign_autom_synced';
/** A page had offline work sent. */
export const ADDON_MOD_ASSIGN_MANUAL_SYNCED = 'addon_mod_assign_manual_synced';

export const ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS = -1;

/** What is said about people without a group; see the grading summary. */
export const ADDON_MOD_ASSIGN_WARN_GROUPS_REQUIRED = 'warnrequired';
export const ADDON_MOD_ASSIGN_WARN_GROUPS_OPTIONAL = 'warnoptional';

export const ADDON_MOD_ASSIGN_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModAssign',
  modName: 'assign',
  component: ADDON_MOD_ASSIGN_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^submissions$|^grades$|^gradeitems$|^outcomes$|^comments$/,
};

export enum AddonModAssignSubmissionStatuses {
  SUBMITTED = 'submitted',
  DRAFT = 'draft',
  NEW = 'new',
  REOPENED = 'reopened',
  // the site has no names for these states, which only the app uses
  NO_ATTEMPT = 'noattempt',
  NO_ONLINE_SUBMISSIONS = 'noonlinesubmissions',
  NO_SUBMISSION = 'nosubmission',
  GRADED_FOLLOWUP_SUBMIT = 'gradedfollowupsubmit',
}

/** States of the grade. Any other value is a state of the marking workflow. */
export enum AddonModAssignGradingStatuses {
  GRADED = 'graded',
  NOT_GRADED = 'notgraded',
  MARKING_WORKFLOW_STATE_RELEASED = 'released',
  /** The work was changed after it was graded. */
  GRADED_FOLLOWUP_SUBMIT = 'gradedfollowupsubmit',
}

/** When users get another attempt. */
export enum AddonModAssignReopenMethods {
  NONE = 'none',
  MANUAL = 'manual',
  UNTILPASS = 'untilpass',
}

/** Which submissions a list shows. */
export enum AddonModAssignSubmissionsFilter {
  ALL = '',
  NEED_GRADING = 'needgrading',
  DRAFT = 'draft',
  SUBMITTED = 'submitted',
}
