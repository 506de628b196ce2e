/*
 * Turns links to /tag/index.php into visits to pages of the app: the items of one area, an
 * overview of the areas, or the tag search when the link does not identify a tag.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreTag } from '../tag';

/**
 * Missing, empty and unreadable values become 0, which stands for "not given" in the choice of the
 * page; "5" becomes 5.
 */
const toInt = (text?: string): number => parseInt(text ?? '', 10) || 0;

/** Opens links to the items that have a tag. */
@Injectable({ providedIn: 'root' })
export class CoreTagIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreTagIndexLinkHandler';
  override pattern = /\/tag\/index\.php/;

  override isEnabled(siteId: string): Promise<boolean> {
    return CoreTag.areTagsAvailable(siteId);
  }

  override getActions(
    siteIds: string[],
    url: string,
    { id, tag: tagName = '', tc, ta, from, ctx, rec }: CoreContentLinksParams,
  ): CoreLinkHandlerAction[] {
    void [siteIds, url];
    const params = {
      tagId: toInt(id),
      tagName,
      collectionId: toInt(tc),
      areaId: toInt(ta),
      fromContextId: toInt(from),
      contextId: toInt(ctx),
      recursive: toInt(rec) || 1,
    };
    // Different collections may have tags with the same name, so a name is only enough together with the collection.
    const isKnown = params.tagId || (tagName && params.collectionId);
    // An id 5 with ta 3 opens the page of that area, and tag "C#" with tc 1 the index. With tag
    // "x" alone, isKnown is 0 and the search opens without parameters.
    return [
      {
        action: (siteId) =>
          isKnown
            ? CoreNavigator.navigateToSitePath(params.areaId ? '/tag/index-area' : '/tag/index', { params, siteId })
            : CoreNavigator.navigateToSitePath('/tag/search', { siteId }),
      },
    ];
  }
}

export const CoreTagIndexLinkHandler = makeSingletonProxy(CoreTagIndexLinkHandlerService);
