import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import { CoreBlockOnlyTitleComponent } from '@/core/features/block/components/only-title-block/only-title-block';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the learning plans of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockLearningPlansHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockLearningPlans';
  override blockName = 'lp';

  override getDisplayData(): CoreBlockDisplayData {
    return {
      title: 'addon.block_learningplans.pluginname',
      class: 'addon-block-learning-plans',
      component: CoreBlockOnlyTitleComponent,
      link: 'learning-plans',
      navOptions: { preferCurrentTab: false },
    };
  }
}

export const AddonBlockLearningPlansHandler = makeSingletonProxy(AddonBlockLearningPlansHandlerService);
