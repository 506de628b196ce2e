/*
 * Ties the blog menu block to its title, its style class and its component. The same display data
 * is given for every block of this kind.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the menu of the blogs. */
@Injectable({ providedIn: 'root' })
export class AddonBlockBlogMenuHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockBlogMenu';
  override blockName = 'blog_menu';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    // The component loads on the first call; later calls get the module that is already loaded.
    return {
      title: 'addon.block_blogmenu.pluginname',
      class: 'addon-block-blog-menu',
      component: (await import('./blogmenu')).AddonBlockBlogMenuComponent,
    };
  }
}

export const AddonBlockBlogMenuHandler = makeSingletonProxy(AddonBlockBlogMenuHandlerService);
