/*
 * Describes the block with the favourite courses to the block feature. The component is imported
 * inside getDisplayData, so its code is not loaded just because the handler is registered. The
 * proxy at the end is what the block's Angular module passes on.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the favourite courses of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockStarredCoursesHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockStarredCourses';
  override blockName = 'starredcourses';

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_starredcourses.pluginname',
      class: 'addon-block-starredcourses',
      component: (await import('./starredcourses')).AddonBlockStarredCoursesComponent,
    };
  }
}

export const AddonBlockStarredCoursesHandler = makeSingletonProxy(AddonBlockStarredCoursesHandlerService);
