import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonBlockBlogRecentComponent } from './blogrecent';

/** Shows the latest blog entries. */
@Injectable({ providedIn: 'root' })
export class AddonBlockBlogRecentHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockBlogRecent';
  override blockName = 'blog_recent';

  override getDisplayData(): CoreBlockDisplayData {
    return {
      title: 'addon.block_blogrecent.pluginname',
      class: 'addon-block-blog-recent',
      component: AddonBlockBlogRecentComponent,
    };
  }
}

export const AddonBlockBlogRecentHandler = makeSingletonProxy(AddonBlockBlogRecentHandlerService);
