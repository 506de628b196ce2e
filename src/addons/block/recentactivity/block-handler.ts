/*
 * Connects the recent activity block of a site with its title, style class and component in the
 * app.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows what is new in a course. */
@Injectable({ providedIn: 'root' })
export class AddonBlockRecentActivityHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockRecentActivity';
  /**
   * Spelled with an underscore as the site's name for the block, unlike the text key and the style
   * class.
   */
  override blockName = 'recent_activity';

  /**
   * Importing the component here keeps its code out of the handler's own bundle until the block is
   * displayed.
   */
  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_recentactivity.pluginname',
      class: 'addon-block-recent-activity',
      component: (await import('./recentactivity')).AddonBlockRecentActivityComponent,
    };
  }
}

export const AddonBlockRecentActivityHandler = makeSingletonProxy(AddonBlockRecentActivityHandlerService);
