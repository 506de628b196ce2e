/*
 * Runs searches over a whole site through its web services and shapes the answers for display. A
 * search goes from the caller's filters, through a conversion to the names that the site takes, to
 * one page of raw results, which are then formatted in parallel. The site's filters have no field
 * for categories, so a filter by category first needs the list of search areas, which is read with
 * a cache key of its own. Logging a view uses the same conversion, but without the contexts.
 * Everything works on the current site, except that the check for availability can take the id of
 * another one.
 */
import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CORE_SEARCH_GLOBAL_SEARCH_PAGE_LENGTH } from '../constants';
import type {
  CoreSearchGetResultsWSResponse,
  CoreSearchGetSearchAreasListWSResponse,
  CoreSearchGlobalSearchFilters,
  CoreSearchGlobalSearchResult,
  CoreSearchGlobalSearchResultsPage,
  CoreSearchGlobalSearchSearchArea,
  CoreSearchWSResult,
} from '../types';

export type {
  CoreSearchGlobalSearchFilters,
  CoreSearchGlobalSearchResult,
  CoreSearchGlobalSearchResultsPage,
  CoreSearchGlobalSearchSearchArea,
} from '../types';

/** The filters in the form in which the site takes them. */
interface WSFilters {
  courseids?: number[];
  areaids?: string[];
  contextids?: number[];
}

/** Searches the whole site. */
@Injectable({ providedIn: 'root' })
export class CoreSearchGlobalSearchService {
  /**
   * Reading and invalidating the list must use this same key, or an invalidation would miss the
   * stored answer.
   */
  static readonly SEARCH_AREAS_CACHE_KEY = 'CoreSearchGlobalSearch:SearchAreas';

  private readonly logger = CoreLogger.getInstance('CoreSearchGlobalSearch');

  /**
   * All three conditions must hold: the feature isn't disabled for the app, the site offers the
   * web service, and the site's own setting allows the search. Without an id, the current site is
   * checked.
   */
  async isEnabled(siteId?: string): Promise<boolean> {
    const site = siteId ? await CoreSites.getSite(siteId) : CoreSites.getRequiredCurrentSite();
    return (
      !site.isFeatureDisabled('NoDelegate_GlobalSearch') &&
      site.wsAvailable('core_search_get_results') &&
      site.canUseAdvancedFeature('enableglobalsearch')
    );
  }

  /** @param page The first one is 0. */
  async getResults(
    query: string,
    filters: CoreSearchGlobalSearchFilters,
    page: number,
  ): Promise<CoreSearchGlobalSearchResultsPage> {
    // An empty list matches nothing, so the answer is known without a request. For example, {
    // courseIds: [] } gives a total of 0 whatever the query is.
    if (this.filtersYieldEmptyResults(filters)) return { results: [], total: 0, canLoadMore: false };

    const site = CoreSites.getRequiredCurrentSite();
    const params = { query, page, filters: await this.prepareAdvancedWSFilters(filters) };
    const preSets = CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.PREFER_NETWORK);
    const { totalcount, results } = await site.read<CoreSearchGetResultsWSResponse>(
      'core_search_get_results',
      params,
      preSets,
    );

    // The results keep the site's order, although they are formatted in parallel. As pages count
    // from 0, (page + 1) times the page length is the number of results up to the end of this
    // page. If the length were 10, a total of 25 would allow more after page 1 (25 > 20), but not
    // after page 2 (25 > 30 is false).
    return {
      results: await Promise.all(results.map((result) => this.formatWSResult(result))),
      total: totalcount,
      canLoadMore: totalcount > (page + 1) * CORE_SEARCH_GLOBAL_SEARCH_PAGE_LENGTH,
    };
  }

  /** The kinds of results that the site can find, in the site's order. */
  async getSearchAreas(): Promise<CoreSearchGlobalSearchSearchArea[]> {
    const site = CoreSites.getRequiredCurrentSite();
    const { areas } = await site.read<CoreSearchGetSearchAreasListWSResponse>(
      'core_search_get_search_areas_list',
      {},
      {
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        cacheKey: CoreSearchGlobalSearchService.SEARCH_AREAS_CACHE_KEY,
        // the first page of the app waits for this answer
        updateInBackground: true,
      },
    );
    return areas.map(({ id, name, categoryid, categoryname }) => ({
      id,
      name,
      category: { id: categoryid, name: categoryname },
    }));
  }

  async invalidateSearchAreas(): Promise<void> {
    await CoreSites.getRequiredCurrentSite().invalidateWsCacheForKey(
      CoreSearchGlobalSearchService.SEARCH_AREAS_CACHE_KEY,
    );
  }

  /** Logs on the site that the user has viewed the results. */
  async logViewResults(query: string, filters: CoreSearchGlobalSearchFilters): Promise<void> {
    const params = { query, filters: await this.prepareBasicWSFilters(filters) };
    await CoreSites.getRequiredCurrentSite().write('core_search_view_results', params);
  }

  /**
   * Users and courses get their full record through a further lookup. Other results keep what the
   * site sent along: the names around them, and an icon with the module or component.
   */
  private async formatWSResult(result: CoreSearchWSResult): Promise<CoreSearchGlobalSearchResult> {
    const {
      itemid: id,
      title,
      docurl: url,
      content,
      componentname,
      areaname,
      userfullname,
      coursefullname,
      iconurl,
    } = result;
    const formatted: CoreSearchGlobalSearchResult = { id, title, url, content };

    try {
      // The await has to stay inside the try block. Otherwise a failed lookup would reject this
      // result's promise, and with it the whole page in getResults.
      if (componentname === 'core_user') return { ...formatted, user: await CoreUser.getProfile(id) };
      if (componentname === 'core_course' && areaname === 'course') {
        return { ...formatted, course: await CoreCourses.getCourseByField('id', id) };
      }
    } catch (error) {
      this.logger.warn(`Only title and text are known of the result ${url}`, error);
      return formatted;
    }

    if (userfullname || coursefullname) formatted.context = { userName: userfullname, courseName: coursefullname };
    // The prefix is cut off, so "mod_forum" becomes the module "forum". Without an icon, neither a
    // module nor a component is set.
    if (iconurl && componentname.startsWith('mod_'))
      formatted.module = { name: componentname.slice(4), iconurl, area: areaname };
    else if (iconurl) formatted.component = { name: componentname, iconurl };
    return formatted;
  }

  private filtersYieldEmptyResults({
    courseIds,
    contextIds,
    searchAreaIds,
    searchAreaCategoryIds,
  }: CoreSearchGlobalSearchFilters): boolean {
    // A missing list gives undefined here, not 0, so it doesn't count as empty.
    return [courseIds, contextIds, searchAreaIds, searchAreaCategoryIds].some((ids) => ids?.length === 0);
  }

  private async prepareAdvancedWSFilters(filters: CoreSearchGlobalSearchFilters): Promise<WSFilters> {
    return { ...(await this.prepareBasicWSFilters(filters)), contextids: filters.contextIds };
  }

  private async prepareBasicWSFilters(filters: CoreSearchGlobalSearchFilters): Promise<WSFilters> {
    const { courseIds, searchAreaIds, searchAreaCategoryIds } = filters;
    // Without categories, the areas pass through unchanged and the list of areas needn't be read.
    // If they are undefined too, the search isn't limited by area.
    if (!searchAreaCategoryIds) return { courseids: courseIds, areaids: searchAreaIds };

    // An area must be in a chosen category and, if areas are given, also among those. Say a1 and
    // a2 belong to category c1, and a3 to c2: the categories [c1] with the areas [a2, a3] leave
    // [a2], and without given areas [a1, a2].
    const areaids = (await this.getSearchAreas())
      .filter(
        ({ id, category }) => searchAreaCategoryIds.includes(category.id) && (searchAreaIds?.includes(id) ?? true),
      )
      .map(({ id }) => id);
    return { courseids: courseIds, areaids };
  }
}

export const CoreSearchGlobalSearch = makeSingletonProxy(CoreSearchGlobalSearchService);
