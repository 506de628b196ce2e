/*
 * Describes the random glossary block, which shows contents that come with the block record
 * instead of linking to a page. Only the title is read here; the rest is up to the pre-rendered
 * component.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows an entry of a glossary. */
@Injectable({ providedIn: 'root' })
export class AddonBlockGlossaryRandomHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockGlossaryRandom';
  override blockName = 'glossary_random';

  /**
   * `||` makes the name of the block stand in both for missing contents and for a title without
   * text.
   */
  override async getDisplayData({ contents }: CoreBlockRecord): Promise<CoreBlockDisplayData> {
    return {
      title: contents?.title || 'addon.block_glossaryrandom.pluginname',
      class: 'addon-block-glossary-random',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockPreRenderedComponent,
    };
  }
}

export const AddonBlockGlossaryRandomHandler = makeSingletonProxy(AddonBlockGlossaryRandomHandlerService);
