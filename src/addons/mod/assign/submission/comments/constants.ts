/** The component to which comments on submissions belong on the site. */
export const ASSIGN_COMMENTS_COMPONENT = 'assignsubmission_comments';
export const ASSIGN_COMMENTS_AREA = 'submission_comments';
