export const EVENT_MY_COURSES_CHANGED = 'courses_my_courses_changed';
export const EVENT_MY_COURSES_UPDATED = 'courses_my_courses_updated';
export const EVENT_MY_COURSES_REFRESHED = 'courses_my_courses_refreshed';
export const EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED = 'dashboard_download_enabled_changed';

/** Error code for a wrong enrolment key. */
export const ENROL_INVALID_KEY = 'CoreCoursesEnrolInvalidKey';

/** What has happened to one of the user's courses. */
export const ACTION_ENROL = 'enrol';
export const ACTION_STATE_CHANGED = 'state_changed';
export const ACTION_VIEW = 'view';
export const ACTION_PROGRESS_CHANGED = 'progress_changed';

/** Which state of the course has changed. */
export const STATE_HIDDEN = 'hidden';
export const STATE_FAVOURITE = 'favourite';
