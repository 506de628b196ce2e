/*
 * Registers blog posts as a tag area under the type below, leaving the display of the feed to the
 * base class and deciding here only whether the site has blogs.
 */
import { Injectable } from '@angular/core';
import { CoreTagFeedAreaHandler } from '@/core/features/tag/classes/feed-area-handler';
import { makeSingletonProxy } from '@/core/singletons';
import { areBlogsEnabled } from '../is-enabled';

/** Shows the entries that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonBlogTagAreaHandlerService extends CoreTagFeedAreaHandler {
  name = 'AddonBlogTagAreaHandler';
  type = 'core/post';

  override async isEnabled(): Promise<boolean> {
    return areBlogsEnabled();
  }
}

export const AddonBlogTagAreaHandler = makeSingletonProxy(AddonBlogTagAreaHandlerService);
