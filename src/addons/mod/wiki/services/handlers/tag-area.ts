/*
 * Supplies the shared feed area handler with a name and the area type mod_wiki/wiki_pages; how the
 * tagged pages are shown comes from the base class.
 */
import { Injectable } from '@angular/core';
import { CoreTagFeedAreaHandler } from '@/core/features/tag/classes/feed-area-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the wiki pages that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiTagAreaHandlerService extends CoreTagFeedAreaHandler {
  name = 'AddonModWikiTagAreaHandler';
  type = 'mod_wiki/wiki_pages';
}

export const AddonModWikiTagAreaHandler = makeSingletonProxy(AddonModWikiTagAreaHandlerService);
