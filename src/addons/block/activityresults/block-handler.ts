/*
 * Tells the app how to show the activity results block. Title and style class are fixed, and the
 * component next door does the drawing.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows who has the best results. */
@Injectable({ providedIn: 'root' })
export class AddonBlockActivityResultsHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockActivityResults';
  override blockName = 'activity_results';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    // The import waits until the block is to be shown. If it fails, the returned promise is
    // rejected, as nothing here catches the error.
    return {
      title: 'addon.block_activityresults.pluginname',
      class: 'addon-block-activity-results',
      component: (await import('./activityresults')).AddonBlockActivityResultsComponent,
    };
  }
}

export const AddonBlockActivityResultsHandler = makeSingletonProxy(AddonBlockActivityResultsHandlerService);
