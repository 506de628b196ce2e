/** The component to which files in texts of courses belong. */
export const COURSE_COMPONENT = 'CoreCourse';

/** Ids of sections that only exist in the app. */
export const ALL_SECTIONS_ID = -2;
/** The section with activities that can be used, but are not shown on the course page. */
export const STEALTH_MODULES_SECTION_ID = -1;

/** Takes the place of the course id in events about all courses. */
export const ALL_COURSES_CLEARED = -1;

/** How long a site may take until it has updated what depends on a completed activity, in milliseconds. */
export const COMPLETION_UPDATE_DELAY = 10000;

/** Whether a user has completed an activity. */
export enum CoreCourseCompletionState {
  COMPLETION_INCOMPLETE = 0,
  COMPLETION_COMPLETE = 1,
  COMPLETION_COMPLETE_PASS = 2,
  COMPLETION_COMPLETE_FAIL = 3,
}

/** How an activity is marked as done. */
export enum CoreCourseCompletionTracking {
  COMPLETION_TRACKING_NONE = 0,
  /** By the user. */
  COMPLETION_TRACKING_MANUAL = 1,
  /** By the site, when the conditions of the activity are met. */
  COMPLETION_TRACKING_AUTOMATIC = 2,
}

/** How a user has got into a course. */
export enum CoreCourseAccessDataType {
  ACCESS_GUEST = 'courses_access_guest',
  ACCESS_DEFAULT = 'courses_access_default',
}

/** Types of activities for which the app has an icon of its own. */
export const CORE_MODULES = [
  'assign',
  'bigbluebuttonbn',
  'book',
  'chat',
  'choice',
  'data',
  'feedback',
  'folder',
  'forum',
  'glossary',
  'h5pactivity',
  'imscp',
  'label',
  'lesson',
  'lti',
  'page',
  'quiz',
  'resource',
  'scorm',
  'survey',
  'url',
  'wiki',
  'workshop',
];
