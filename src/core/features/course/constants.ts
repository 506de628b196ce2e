/** Name of the course feature, to which files that courses embed belong. */
export const COURSE_COMPONENT = 'CoreCourse';

/** Ids of sections that no site stores. */
export const ALL_SECTIONS_ID = -2;
/** The section for activities that can be used but stand on no course page. */
export const STEALTH_MODULES_SECTION_ID = -1;

/** Course id in events that are about all courses. */
export const ALL_COURSES_CLEARED = -1;

/** Time for the site to work out what else a change has completed, in milliseconds. */
export const COMPLETION_UPDATE_DELAY = 10000;

/** How far somebody has come with an activity. */
export enum CoreCourseCompletionState {
  COMPLETION_INCOMPLETE = 0,
  COMPLETION_COMPLETE = 1,
  COMPLETION_COMPLETE_PASS = 2,
  COMPLETION_COMPLETE_FAIL = 3,
}

/** Who decides that an activity is done. */
export enum CoreCourseCompletionTracking {
  COMPLETION_TRACKING_NONE = 0,
  /** The user. */
  COMPLETION_TRACKING_MANUAL = 1,
  /** The site, by the rules of the activity. */
  COMPLETION_TRACKING_AUTOMATIC = 2,
}

/** How somebody is in a course. */
export enum CoreCourseAccessDataType {
  ACCESS_GUEST = 'courses_access_guest',
  ACCESS_DEFAULT = 'courses_access_default',
}

/** Types of activities for which the app has an icon of its own. */
export const CORE_MODULES = [
  'assign', 'bigbluebuttonbn', 'book', 'chat', 'choice', 'data', 'feedback', 'folder', 'forum', 'glossary', 'h5pactivity', 'imscp',
  'label', 'lesson', 'lti', 'page', 'quiz', 'resource', 'scorm', 'survey', 'url', 'wiki', 'workshop',
];
