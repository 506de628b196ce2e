import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonBlockStarredCoursesComponent } from './starredcourses';

/** Shows the favourite courses of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockStarredCoursesHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockStarredCourses';
  override blockName = 'starredcourses';

  override getDisplayData(): CoreBlockDisplayData {
    return {
      title: 'addon.block_starredcourses.pluginname',
      class: 'addon-block-starredcourses',
      component: AddonBlockStarredCoursesComponent,
    };
  }
}

export const AddonBlockStarredCoursesHandler = makeSingletonProxy(AddonBlockStarredCoursesHandlerService);
