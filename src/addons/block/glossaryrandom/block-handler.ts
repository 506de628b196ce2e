import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows an entry of a glossary. */
@Injectable({ providedIn: 'root' })
export class AddonBlockGlossaryRandomHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockGlossaryRandom';
  override blockName = 'glossary_random';

  override getDisplayData({ contents }: CoreBlockRecord): CoreBlockDisplayData {
    return {
      title: contents?.title || 'addon.block_glossaryrandom.pluginname',
      class: 'addon-block-glossary-random',
      component: CoreBlockPreRenderedComponent,
    };
  }
}

export const AddonBlockGlossaryRandomHandler = makeSingletonProxy(AddonBlockGlossaryRandomHandlerService);
