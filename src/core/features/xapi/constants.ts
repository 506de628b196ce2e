/** In the place of a state that the user has deleted, until the site knows. */
export const STATE_DELETED = 'STATE_DELETED';
