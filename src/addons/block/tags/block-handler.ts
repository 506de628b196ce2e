/*
 * Describes the block named `tags` to the block feature: the key of its title, its CSS class and
 * its component. The component is imported dynamically inside `getDisplayData`, so its code is not
 * needed before the block is to be shown.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the tags of the site. */
@Injectable({ providedIn: 'root' })
export class AddonBlockTagsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockTags';
  override blockName = 'tags';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_tags.pluginname',
      class: 'addon-block-tags',
      component: (await import('./tags')).AddonBlockTagsComponent,
    };
  }
}

export const AddonBlockTagsHandler = makeSingletonProxy(AddonBlockTagsHandlerService);
