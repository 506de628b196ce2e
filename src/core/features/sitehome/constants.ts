/** The parts that a site can show on its front page, with the site's own numbers. */
export enum CoreSiteHomeFrontPageItem {
  NEWS_ITEMS = 0,
  LIST_OF_CATEGORIES = 2,
  /** Categories with their courses. In the app, only the categories are shown. */
  COMBO_LIST = 4,
  ENROLLED_COURSES = 5,
  LIST_OF_COURSE = 6,
  COURSE_SEARCH_BOX = 7,
}
