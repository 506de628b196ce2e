/** Name of the page with the user's grades, in all courses or in one. */
export const GRADES_PAGE_NAME = 'grades';
/** Name of the page with the grades of everybody in a course. */
export const GRADES_PARTICIPANTS_PAGE_NAME = 'participant-grades';
