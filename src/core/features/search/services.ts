import type { Type } from '@angular/core';
import { CoreSearchGlobalSearchService } from './services/global-search';
import { CoreSearchHistoryProvider } from './services/search-history';

/** What the scripts of site plugins can use of this feature. */
export const CORE_SEARCH_SERVICES: Type<unknown>[] = [CoreSearchHistoryProvider, CoreSearchGlobalSearchService];
