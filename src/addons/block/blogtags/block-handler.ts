/*
 * Ties the blog tags block to its title, its style class and its component. The style class equals
 * the selector of the component, though neither is derived from the other.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the tags of the blogs. */
@Injectable({ providedIn: 'root' })
export class AddonBlockBlogTagsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockBlogTags';
  override blockName = 'blog_tags';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    // Loading the component is left until the display data is asked for.
    return {
      title: 'addon.block_blogtags.pluginname',
      class: 'addon-block-blog-tags',
      component: (await import('./blogtags')).AddonBlockBlogTagsComponent,
    };
  }
}

export const AddonBlockBlogTagsHandler = makeSingletonProxy(AddonBlockBlogTagsHandlerService);
