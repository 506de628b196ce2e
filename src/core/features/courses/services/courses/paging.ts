/** The number of courses on each page of search results. */
export const SEARCH_PER_PAGE = 20;
/** The number of courses in the list of recently opened ones. */
export const RECENT_PER_PAGE = 10;
