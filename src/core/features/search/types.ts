import type { CoreCoursesListedCourse } from '@/core/features/courses/types';
import type { CoreUserProfile } from '@/core/features/user/types';

/** Filters of a search. A missing list doesn't limit the search. An empty list matches nothing. */
export interface CoreSearchGlobalSearchFilters {
  courseIds?: number[];
  contextIds?: number[];
  /** The site's names of the kinds of results, such as "mod_forum-post". */
  searchAreaIds?: string[];
  searchAreaCategoryIds?: string[];
}

/** A kind of results, such as forum posts. */
export interface CoreSearchGlobalSearchSearchArea {
  id: string;
  name: string;
  category: { id: string; name: string };
}

/** Something that was found: a course, a user, or an item of an activity or of anything else. */
export interface CoreSearchGlobalSearchResult {
  id: number;
  /** HTML. */
  title: string;
  /** Its address on the site. */
  url: string;
  /** HTML. */
  content?: string;
  course?: CoreCoursesListedCourse;
  user?: CoreUserProfile;
  context?: { userName?: string; courseName?: string };
  module?: { name: string; iconurl: string; area: string };
  component?: { name: string; iconurl: string };
}

export interface CoreSearchGlobalSearchResultsPage {
  results: CoreSearchGlobalSearchResult[];
  /** The number of results on all pages. */
  total: number;
  canLoadMore: boolean;
}

/** The text of an earlier search. */
export interface CoreSearchHistoryDBRecord {
  searcharea: string;
  searchedtext: string;
  /** In milliseconds. */
  lastused: number;
  times: number;
}

/** A search result, as the site sends it. */
export interface CoreSearchWSResult {
  itemid: number;
  title: string;
  docurl: string;
  content?: string;
  componentname: string;
  areaname: string;
  userfullname?: string;
  coursefullname?: string;
  iconurl?: string;
}

/** The answer of "core_search_get_results". */
export interface CoreSearchGetResultsWSResponse {
  totalcount: number;
  results: CoreSearchWSResult[];
}

/** The answer of "core_search_get_search_areas_list". */
export interface CoreSearchGetSearchAreasListWSResponse {
  areas: { id: string; name: string; categoryid: string; categoryname: string }[];
}
