/** What a site can put on its front page, by its own codes. */
export enum CoreSiteHomeFrontPageItem {
  NEWS_ITEMS = 0,
  LIST_OF_CATEGORIES = 2,
  /** Categories with their courses. The app shows the categories. */
  COMBO_LIST = 4,
  ENROLLED_COURSES = 5,
  LIST_OF_COURSE = 6,
  COURSE_SEARCH_BOX = 7,
}
