import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import { CoreBlockOnlyTitleComponent } from '@/core/features/block/components/only-title-block/only-title-block';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the comments on the page. */
@Injectable({ providedIn: 'root' })
export class AddonBlockCommentsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockComments';
  override blockName = 'comments';

  override getDisplayData(block: CoreBlockRecord, contextLevel: string, instanceId: number): CoreBlockDisplayData {
    return {
      title: 'addon.block_comments.pluginname',
      class: 'addon-block-comments',
      component: CoreBlockOnlyTitleComponent,
      link: `comments/${contextLevel}/${instanceId}/block_comments/0`,
      linkParams: { area: 'page_comments' },
    };
  }
}

export const AddonBlockCommentsHandler = makeSingletonProxy(AddonBlockCommentsHandlerService);
