/*
 * Describes the recent activities block to the block feature: a language key for the title, a CSS
 * class and the component to show. The component is imported inside getDisplayData, so registering
 * the handler does not load the component's code. The proxy at the end is what the block's Angular
 * module registers.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the activities that the user has opened last. */
@Injectable({ providedIn: 'root' })
export class AddonBlockRecentlyAccessedItemsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockRecentlyAccessedItems';
  override blockName = 'recentlyaccesseditems';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_recentlyaccesseditems.pluginname',
      class: 'addon-block-recentlyaccesseditems',
      component: (await import('./recentlyaccesseditems')).AddonBlockRecentlyAccessedItemsComponent,
    };
  }
}

export const AddonBlockRecentlyAccessedItemsHandler = makeSingletonProxy(AddonBlockRecentlyAccessedItemsHandlerService);
