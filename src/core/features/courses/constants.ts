export const EVENT_MY_COURSES_CHANGED = 'courses_my_courses_changed';
export const EVENT_MY_COURSES_UPDATED = 'courses_my_courses_updated';
export const EVENT_MY_COURSES_REFRESHED = 'courses_my_courses_refreshed';
export const EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED = 'dashboard_download_enabled_changed';

/** Error code of a wrong enrolment key. */
export const ENROL_INVALID_KEY = 'CoreCoursesEnrolInvalidKey';

/** What happened to a course of the user. */
export const ACTION_ENROL = 'enrol';
export const ACTION_STATE_CHANGED = 'state_changed';
export const ACTION_VIEW = 'view';
export const ACTION_PROGRESS_CHANGED = 'progress_changed';

/** Which of its states changed. */
export const STATE_HIDDEN = 'hidden';
export const STATE_FAVOURITE = 'favourite';
