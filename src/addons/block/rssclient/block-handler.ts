/*
 * Describes the block with headlines of other sites to the block feature. The component is
 * imported when display data is asked for, and the title depends on the block record.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows what other sites have published. */
@Injectable({ providedIn: 'root' })
export class AddonBlockRssClientHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockRssClient';
  override blockName = 'rss_client';

  /**
   * The title from the block's contents goes first. The language key stands in when there are no
   * contents or the title is missing or empty, which is why this uses || and not ??.
   */
  override async getDisplayData({ contents }: CoreBlockRecord): Promise<CoreBlockDisplayData> {
    return {
      title: contents?.title || 'addon.block_rssclient.pluginname',
      class: 'addon-block-rss-client',
      component: (await import('./rssclient')).AddonBlockRssClientComponent,
    };
  }
}

export const AddonBlockRssClientHandler = makeSingletonProxy(AddonBlockRssClientHandlerService);
