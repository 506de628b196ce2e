/** Name of the feature's page. */
export const ADDON_COURSECOMPLETION_PAGE_NAME = 'coursecompletion';

/** How the criteria of a course combine. */
export enum AddonCourseCompletionAggregation {
  ALL = 1,
  ANY = 2,
}

/** Type of the criterion that people say themselves that they have completed the course. */
export const ADDON_COURSECOMPLETION_SELF_CRITERION = 1;
/** Refusal of sites when somebody is not a student of the course. */
export const ADDON_COURSECOMPLETION_NOT_TRACKED = 'notenroled';
