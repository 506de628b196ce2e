import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows a text of the site. */
@Injectable({ providedIn: 'root' })
export class AddonBlockHtmlHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockHtml';
  override blockName = 'html';

  override getDisplayData({ contents }: CoreBlockRecord): CoreBlockDisplayData {
    return {
      title: contents?.title ?? '',
      class: 'addon-block-html',
      component: CoreBlockPreRenderedComponent,
    };
  }
}

export const AddonBlockHtmlHandler = makeSingletonProxy(AddonBlockHtmlHandlerService);
