/*
 * Describes the completion status block as a title that links to the completion page. The handler
 * holds no state: what it returns depends on the instance id it is given, apart from fixed texts.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to what the user has completed of a course. */
@Injectable({ providedIn: 'root' })
export class AddonBlockCompletionStatusHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockCompletionStatus';
  override blockName = 'completionstatus';

  /**
   * The instance id is passed on as the course id whatever contextLevel says, so the link fits
   * only where the instance is a course.
   */
  override async getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_completionstatus.pluginname',
      class: 'addon-block-completion-status',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'coursecompletion',
      linkParams: { courseId: instanceId },
    };
  }
}

export const AddonBlockCompletionStatusHandler = makeSingletonProxy(AddonBlockCompletionStatusHandlerService);
