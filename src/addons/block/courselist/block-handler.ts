/*
 * Describes the course list block as a title that links to the list of courses, opened in the mode
 * for the user's own. Nothing in it depends on the block or on where it stands.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the courses of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockCourseListHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockCourseList';
  override blockName = 'course_list';

  /**
   * Takes none of the arguments that other handlers use, so the result is the same everywhere. The
   * component is imported when this runs.
   */
  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'core.courses.mycourses',
      class: 'addon-block-course-list',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'courses/list',
      linkParams: { mode: 'my' },
      navOptions: { preferCurrentTab: false },
    };
  }
}

export const AddonBlockCourseListHandler = makeSingletonProxy(AddonBlockCourseListHandlerService);
