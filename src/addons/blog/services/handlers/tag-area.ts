import { Injectable, type Type } from '@angular/core';
import type { CoreTagAreaHandler } from '@/core/features/tag/services/tag-area-delegate';
import type { CoreTagFeedItem } from '@/core/features/tag/types';
import { makeSingletonProxy } from '@/core/singletons';
import { areBlogsEnabled } from '../is-enabled';

/** Shows the entries that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonBlogTagAreaHandlerService implements CoreTagAreaHandler {
  name = 'AddonBlogTagAreaHandler';
  type = 'core/post';

  async isEnabled(): Promise<boolean> {
    return areBlogsEnabled();
  }

  async parseContent(content: string): Promise<CoreTagFeedItem[]> {
    return (await import('@/core/features/tag/services/tag-helper')).CoreTagHelper.parseFeedContent(content);
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('@/core/features/tag/components/components.module')).CoreTagFeedComponent;
  }
}

export const AddonBlogTagAreaHandler = makeSingletonProxy(AddonBlogTagAreaHandlerService);
