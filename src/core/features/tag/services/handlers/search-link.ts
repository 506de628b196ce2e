/*
 * Turns links to /tag/search.php into visits to the search page, which takes the collection and
 * the text from the parameters passed here.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreTag } from '../tag';

/** Opens links to the tags of a site. */
@Injectable({ providedIn: 'root' })
export class CoreTagSearchLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreTagSearchLinkHandler';
  override pattern = /\/tag\/search\.php/;

  override isEnabled(siteId: string): Promise<boolean> {
    return CoreTag.areTagsAvailable(siteId);
  }

  override getActions(
    siteIds: string[],
    url: string,
    { tc = '', query = '' }: CoreContentLinksParams,
  ): CoreLinkHandlerAction[] {
    void [siteIds, url];
    // A tc of "2" becomes 2. A missing or unreadable tc gives NaN and so 0, which means all
    // collections, and a missing query becomes an empty text, which leaves the cloud unfiltered.
    const params = { collectionId: parseInt(tc, 10) || 0, query };
    return [{ action: (siteId) => CoreNavigator.navigateToSitePath('/tag/search', { params, siteId }) }];
  }
}

export const CoreTagSearchLinkHandler = makeSingletonProxy(CoreTagSearchLinkHandlerService);
