/*
 * Connects the online users block of a site with its title, style class and component in the app.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows who else is online. */
@Injectable({ providedIn: 'root' })
export class AddonBlockOnlineUsersHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockOnlineUsers';
  /**
   * The underscore belongs to the site's name for the block; the text key and the style class are
   * spelled differently.
   */
  override blockName = 'online_users';

  /**
   * The component's code is fetched by the dynamic import, at the first request for display data.
   */
  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_onlineusers.pluginname',
      class: 'addon-block-online-users',
      component: (await import('./onlineusers')).AddonBlockOnlineUsersComponent,
    };
  }
}

export const AddonBlockOnlineUsersHandler = makeSingletonProxy(AddonBlockOnlineUsersHandlerService);
