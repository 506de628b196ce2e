/*
 * Ties the block of recent blog entries to its title, its style class and its component. It
 * fetches no entries itself; it only says what draws them.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the latest blog entries. */
@Injectable({ providedIn: 'root' })
export class AddonBlockBlogRecentHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockBlogRecent';
  override blockName = 'blog_recent';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    // The import is awaited first, so the caller gets the component class itself and not a promise
    // of it.
    return {
      title: 'addon.block_blogrecent.pluginname',
      class: 'addon-block-blog-recent',
      component: (await import('./blogrecent')).AddonBlockBlogRecentComponent,
    };
  }
}

export const AddonBlockBlogRecentHandler = makeSingletonProxy(AddonBlockBlogRecentHandlerService);
