import { Injectable, type Type } from '@angular/core';
import type { CoreTagAreaHandler } from '@/core/features/tag/services/tag-area-delegate';
import type { CoreTagFeedItem } from '@/core/features/tag/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the posts that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModForumTagAreaHandlerService implements CoreTagAreaHandler {
  name = 'AddonModForumTagAreaHandler';
  type = 'mod_forum/forum_posts';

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

export const AddonModForumTagAreaHandler = makeSingletonProxy(AddonModForumTagAreaHandlerService);
