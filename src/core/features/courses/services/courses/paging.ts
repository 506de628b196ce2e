/** Courses on a page of the search. */
export const SEARCH_PER_PAGE = 20;
/** Courses in the list of those that were opened last. */
export const RECENT_PER_PAGE = 10;
