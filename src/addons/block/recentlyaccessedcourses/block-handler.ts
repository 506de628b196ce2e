/*
 * Connects the block of recently opened courses with its title, style class and component in the
 * app.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the courses that the user has opened last. */
@Injectable({ providedIn: 'root' })
export class AddonBlockRecentlyAccessedCoursesHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockRecentlyAccessedCourses';
  /**
   * Written without separators here, in the text key and in the style class alike, unlike some
   * other blocks.
   */
  override blockName = 'recentlyaccessedcourses';

  /**
   * The component, with the course list code it needs, is loaded only when display data is asked
   * for.
   */
  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_recentlyaccessedcourses.pluginname',
      class: 'addon-block-recentlyaccessedcourses',
      component: (await import('./recentlyaccessedcourses')).AddonBlockRecentlyAccessedCoursesComponent,
    };
  }
}

export const AddonBlockRecentlyAccessedCoursesHandler = makeSingletonProxy(
  AddonBlockRecentlyAccessedCoursesHandlerService,
);
