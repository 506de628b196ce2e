/*
 * Describes the HTML block, which has no link and is shown by the pre-rendered component under the
 * title from its own contents.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows a text of the site. */
@Injectable({ providedIn: 'root' })
export class AddonBlockHtmlHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockHtml';
  override blockName = 'html';

  /**
   * `??` replaces only a missing title. One that the site left blank stays so, and no name of the
   * block is put there.
   */
  override async getDisplayData({ contents }: CoreBlockRecord): Promise<CoreBlockDisplayData> {
    return {
      title: contents?.title ?? '',
      class: 'addon-block-html',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockPreRenderedComponent,
    };
  }
}

export const AddonBlockHtmlHandler = makeSingletonProxy(AddonBlockHtmlHandlerService);
