/*
 * Describes the main menu block to the block feature. The component brings the whole set of course
 * components with it, so it is imported when display data is asked for and not when the handler is
 * registered. Title and class are the same wherever the block stands.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the main section of the site home. */
@Injectable({ providedIn: 'root' })
export class AddonBlockSiteMainMenuHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockSiteMainMenu';
  override blockName = 'site_main_menu';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_sitemainmenu.pluginname',
      class: 'addon-block-sitemainmenu',
      component: (await import('./sitemainmenu')).AddonBlockSiteMainMenuComponent,
    };
  }
}

export const AddonBlockSiteMainMenuHandler = makeSingletonProxy(AddonBlockSiteMainMenuHandlerService);
