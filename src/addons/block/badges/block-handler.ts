/*
 * Ties the badges block to its title, its style class and the component that draws it, none of
 * which depend on where the block stands.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the latest badges of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockBadgesHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockBadges';
  override blockName = 'badges';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    // Importing here rather than at the top keeps the component from loading along with the
    // handler.
    return {
      title: 'addon.block_badges.pluginname',
      class: 'addon-block-badges',
      component: (await import('./badges')).AddonBlockBadgesComponent,
    };
  }
}

export const AddonBlockBadgesHandler = makeSingletonProxy(AddonBlockBadgesHandlerService);
