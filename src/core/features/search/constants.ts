import type { CoreSearchGlobalSearchFilters } from './types';

/** How many results a page has. */
export const CORE_SEARCH_GLOBAL_SEARCH_PAGE_LENGTH = 10;

/** The user has changed the filters. */
export const CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED = 'core-search-global-search-filters-updated';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED]: CoreSearchGlobalSearchFilters;
  }
}
