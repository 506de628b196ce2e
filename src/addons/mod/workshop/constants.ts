import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the workshops' stored answers, files and sync blocks belong. */
export const ADDON_MOD_WORKSHOP_COMPONENT = 'qzaModWorkshop';

/** First part of the path of the workshops' pages. */
export const ADDON_MOD_WORKSHOP_PAGE_NAME = 'mod_workshop';

/** Time after which a workshop is due to be synced again, in milliseconds. */
export const ADDON_MOD_WORKSHOP_SYNC_INTERVAL = 300000;

/** Rows on a page of the report. */
export const ADDON_MOD_WORKSHOP_PER_PAGE = 10;

/** A submission was saved, evaluated or deleted, or its deletion was taken back. */
export const ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED = 'addon_mod_workshop_submission_changed';
/** An assessment, or what a teacher says of it, was saved. */
export const ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED = 'addon_mod_workshop_assessment_saved';
/** A page has dropped what was stored of assessments, so their forms have to read them again. */
export const ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED = 'addon_mod_workshop_assessment_invalidated';
/** Offline work was sent in the background. */
export const ADDON_MOD_WORKSHOP_AUTO_SYNCED = 'addon_mod_workshop_autom_synced';
/** For other code, which may have offline work sent. */
export const ADDON_MOD_WORKSHOP_MANUAL_SYNCED = 'addon_mod_workshop_manual_synced';

export const ADDON_MOD_WORKSHOP_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModWorkshop',
  modName: 'workshop',
  component: ADDON_MOD_WORKSHOP_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^.*submissions$|^.*assessments$|^.*grades$|^gradeitems$|^outcomes$/,
};

/** In the order of their values, so that conditions can compare them. */
export enum AddonModWorkshopPhase {
  PHASE_SETUP = 10,
  PHASE_SUBMISSION = 20,
  PHASE_ASSESSMENT = 30,
  PHASE_EVALUATION = 40,
  PHASE_CLOSED = 50,
}

/** Whether submissions have a text, and whether they have files. */
export enum AddonModWorkshopSubmissionType {
  SUBMISSION_TYPE_DISABLED = 0,
  SUBMISSION_TYPE_AVAILABLE = 1,
  SUBMISSION_TYPE_REQUIRED = 2,
}

/** When people have to practise on examples. */
export enum AddonModWorkshopExampleMode {
  EXAMPLES_VOLUNTARY = 0,
  EXAMPLES_BEFORE_SUBMISSION = 1,
  EXAMPLES_BEFORE_ASSESSMENT = 2,
}

/** What an offline change does to a submission. */
export enum AddonModWorkshopAction {
  ADD = 'add',
  DELETE = 'delete',
  UPDATE = 'update',
}

export enum AddonModWorkshopAssessmentMode {
  ASSESSMENT = 'assessment',
  PREVIEW = 'preview',
}

/** Whether reviewers say something about the work as a whole. */
export enum AddonModWorkshopOverallFeedbackMode {
  DISABLED = 0,
  ENABLED_OPTIONAL = 1,
  ENABLED_REQUIRED = 2,
}
