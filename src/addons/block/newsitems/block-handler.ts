/*
 * Connects the announcements block of a site with its title, style class and component in the app.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the latest announcements. */
@Injectable({ providedIn: 'root' })
export class AddonBlockNewsItemsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockNewsItems';
  /**
   * The site's name for the block has an underscore, while the text key has none and the style
   * class uses hyphens.
   */
  override blockName = 'news_items';

  /**
   * The dynamic import delays loading the component until display data is asked for.
   */
  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_newsitems.pluginname',
      class: 'addon-block-news-items',
      component: (await import('./newsitems')).AddonBlockNewsItemsComponent,
    };
  }
}

export const AddonBlockNewsItemsHandler = makeSingletonProxy(AddonBlockNewsItemsHandlerService);
