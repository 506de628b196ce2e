/*
 * Describes the comments block as a title that links to a page of comments. The link is put
 * together from the context that the caller passes in, and the block record isn't used.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the comments on the page. */
@Injectable({ providedIn: 'root' })
export class AddonBlockCommentsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockComments';
  override blockName = 'comments';

  /**
   * For contextLevel "course" and instanceId 5 the link is comments/course/5/block_comments/0. The
   * component is imported when this runs, not along with the handler.
   */
  override async getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_comments.pluginname',
      class: 'addon-block-comments',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: `comments/${contextLevel}/${instanceId}/block_comments/0`,
      linkParams: { area: 'page_comments' },
    };
  }
}

export const AddonBlockCommentsHandler = makeSingletonProxy(AddonBlockCommentsHandlerService);
