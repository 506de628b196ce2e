/** Name of the comment among the data of a grade. */
export const FEEDBACK_COMMENT_FIELD = 'assignfeedbackcomments_editor';
