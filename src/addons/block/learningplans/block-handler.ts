/*
 * Describes the learning plans block as a title that links to the page of learning plans. The link
 * has no parameters, so it is the same wherever the block stands.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the learning plans of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockLearningPlansHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockLearningPlans';
  override blockName = 'lp';

  /**
   * Needs neither the block nor its context. The component is imported when this runs, so loading
   * the handler doesn't load it.
   */
  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_learningplans.pluginname',
      class: 'addon-block-learning-plans',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'learning-plans',
      navOptions: { preferCurrentTab: false },
    };
  }
}

export const AddonBlockLearningPlansHandler = makeSingletonProxy(AddonBlockLearningPlansHandlerService);
