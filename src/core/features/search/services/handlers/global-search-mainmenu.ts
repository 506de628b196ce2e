/*
 * Puts an entry for the global search into the main menu, provided that the search is enabled on
 * the current site.
 */
import { Injectable } from '@angular/core';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreSearchGlobalSearch } from '../global-search';

/**
 * The link handler uses this name too, so links and the menu entry lead to the same page.
 */
export const CORE_SEARCH_PAGE_NAME = 'search';

/** Offers the search of the whole site in the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreSearchMainMenuHandlerService implements CoreMainMenuHandler {
  name = 'CoreSearch';
  priority = 575;

  /**
   * No id is passed on, so the answer is about the current site.
   */
  async isEnabled(): Promise<boolean> {
    return CoreSearchGlobalSearch.isEnabled();
  }

  getDisplayData(): CoreMainMenuHandlerData {
    return {
      icon: 'fas-magnifying-glass',
      title: 'core.search.globalsearch',
      page: CORE_SEARCH_PAGE_NAME,
      class: 'core-search-handler',
    };
  }
}

export const CoreSearchMainMenuHandler = makeSingletonProxy(CoreSearchMainMenuHandlerService);
