import { Injectable, type Type } from '@angular/core';
import type { CoreTagAreaHandler } from '@/core/features/tag/services/tag-area-delegate';
import type { CoreTagFeedItem } from '@/core/features/tag/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the wiki pages that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiTagAreaHandlerService implements CoreTagAreaHandler {
  name = 'AddonModWikiTagAreaHandler';
  type = 'mod_wiki/wiki_pages';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async parseContent(content: string): Promise<CoreTagFeedItem[]> {
    return (await import('@/core/features/tag/services/tag-helper')).CoreTagHelper.parseFeedContent(content);
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('@/core/features/tag/components/components.module')).CoreTagFeedComponent;
  }
}

export const AddonModWikiTagAreaHandler = makeSingletonProxy(AddonModWikiTagAreaHandlerService);
