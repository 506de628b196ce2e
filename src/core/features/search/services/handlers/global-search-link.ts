/*
 * Catches links to the search page of a site and opens the app's own search page with the same
 * text. It applies only to sites where the global search is enabled. The text is taken from the
 * link's "q" parameter and handed to the page as "query".
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreSearchGlobalSearch } from '../global-search';
import { CORE_SEARCH_PAGE_NAME } from './global-search-mainmenu';

/** Opens links to the site's search page. */
@Injectable({ providedIn: 'root' })
export class CoreSearchGlobalSearchLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreSearchSearchLinkHandler';
  /**
   * The pattern isn't tied to the start of the address, so it also fits sites in a subfolder, and
   * parameters may follow, as in "/search/index.php?q=forum".
   */
  override pattern = /\/search\/index\.php.*/;

  override isEnabled(siteId: string): Promise<boolean> {
    return CoreSearchGlobalSearch.isEnabled(siteId);
  }

  override getActions(siteIds: string[], url: string, { q: query }: CoreContentLinksParams): CoreLinkHandlerAction[] {
    void [siteIds, url];
    return [
      {
        // The site is the one with which the action is called, which needn't be the current one.
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(CORE_SEARCH_PAGE_NAME, {
            siteId,
            preferCurrentTab: false,
            params: { query },
          }),
      },
    ];
  }
}

export const CoreSearchGlobalSearchLinkHandler = makeSingletonProxy(CoreSearchGlobalSearchLinkHandlerService);
