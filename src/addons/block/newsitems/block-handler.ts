import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonBlockNewsItemsComponent } from './newsitems';

/** Shows the latest announcements. */
@Injectable({ providedIn: 'root' })
export class AddonBlockNewsItemsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockNewsItems';
  override blockName = 'news_items';

  override getDisplayData(): CoreBlockDisplayData {
    return {
      title: 'addon.block_newsitems.pluginname',
      class: 'addon-block-news-items',
      component: AddonBlockNewsItemsComponent,
    };
  }
}

export const AddonBlockNewsItemsHandler = makeSingletonProxy(AddonBlockNewsItemsHandlerService);
