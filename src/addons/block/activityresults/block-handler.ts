import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonBlockActivityResultsComponent } from './activityresults';

/** Shows who has the best results. */
@Injectable({ providedIn: 'root' })
export class AddonBlockActivityResultsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockActivityResults';
  override blockName = 'activity_results';

  override getDisplayData(): CoreBlockDisplayData {
    return {
      title: 'addon.block_activityresults.pluginname',
      class: 'addon-block-activity-results',
      component: AddonBlockActivityResultsComponent,
    };
  }
}

export const AddonBlockActivityResultsHandler = makeSingletonProxy(AddonBlockActivityResultsHandlerService);
