/*
 * Describes the block to the app: its title, its style class and the component that draws it. The
 * module next door registers the proxy at the end, not the class itself.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Lists the types of activities in a course. */
@Injectable({ providedIn: 'root' })
export class AddonBlockActivityModulesHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockActivityModules';
  override blockName = 'activity_modules';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    // The component is imported only when this runs, so registering the handler doesn't load it.
    // Later calls reuse the loaded code.
    return {
      title: 'addon.block_activitymodules.pluginname',
      class: 'addon-block-activitymodules',
      component: (await import('./activitymodules')).AddonBlockActivityModulesComponent,
    };
  }
}

export const AddonBlockActivityModulesHandler = makeSingletonProxy(AddonBlockActivityModulesHandlerService);
