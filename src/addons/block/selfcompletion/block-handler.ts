/*
 * Offers a link to the completion page of a course, shown as a block with nothing but a title. It
 * has no component of its own: the general title component is imported on demand, and the link
 * with its parameters does the rest.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to where the user can say that a course is done. */
@Injectable({ providedIn: 'root' })
export class AddonBlockSelfCompletionHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockSelfCompletion';
  override blockName = 'selfcompletion';

  /**
   * The block record is not used, as title and link are the same for each block. Only the course
   * differs: instance id 7 leads to "coursecompletion" with courseId 7.
   */
  override async getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_selfcompletion.pluginname',
      class: 'addon-block-self-completion',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'coursecompletion',
      linkParams: { courseId: instanceId },
    };
  }
}

export const AddonBlockSelfCompletionHandler = makeSingletonProxy(AddonBlockSelfCompletionHandlerService);
