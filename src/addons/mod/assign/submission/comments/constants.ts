/** Where the site keeps the comments on submissions. */
export const ASSIGN_COMMENTS_COMPONENT = 'assignsubmission_comments';
export const ASSIGN_COMMENTS_AREA = 'submission_comments';
