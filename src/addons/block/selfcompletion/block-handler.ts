import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import { CoreBlockOnlyTitleComponent } from '@/core/features/block/components/only-title-block/only-title-block';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to where the user can say that a course is done. */
@Injectable({ providedIn: 'root' })
export class AddonBlockSelfCompletionHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockSelfCompletion';
  override blockName = 'selfcompletion';

  override getDisplayData(block: CoreBlockRecord, contextLevel: string, instanceId: number): CoreBlockDisplayData {
    return {
      title: 'addon.block_selfcompletion.pluginname',
      class: 'addon-block-self-completion',
      component: CoreBlockOnlyTitleComponent,
      link: 'coursecompletion',
      linkParams: { courseId: instanceId },
    };
  }
}

export const AddonBlockSelfCompletionHandler = makeSingletonProxy(AddonBlockSelfCompletionHandlerService);
