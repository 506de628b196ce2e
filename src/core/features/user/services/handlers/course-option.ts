/*
 * Offers the participants tab of a course, decides who gets it and downloads its list. The
 * course's navigation options come first in that decision, and the site is asked only when they
 * say nothing. Invalidating follows the same rule.
 */
import { Injectable } from '@angular/core';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import type {
  CoreCourseAccessData,
  CoreCourseOptionsHandler,
  CoreCourseOptionsHandlerData,
} from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseAnyCourse, CoreCourseOptions } from '@/core/features/course/types';
import { makeSingletonProxy } from '@/core/singletons';
import { PARTICIPANTS_PAGE_NAME } from '../../constants';
import { CoreUser } from '../user';

/** The people of a course, as one of its tabs. */
@Injectable({ providedIn: 'root' })
export class CoreUserCourseOptionHandlerService implements CoreCourseOptionsHandler {
  readonly name = 'CoreUserParticipants';
  readonly priority = 600;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async isEnabledForCourse(
    courseId: number,
    { type }: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
  ): Promise<boolean> {
    if (type === CoreCourseAccessDataType.ACCESS_GUEST) return false;
    // With "??" a false in the options counts as an answer; only a missing value leads to the
    // check of the course.
    return navOptions?.['participants'] ?? CoreUser.isPluginEnabledForCourse(courseId);
  }

  getDisplayData(): CoreCourseOptionsHandlerData {
    return { title: 'core.user.participants', class: 'core-user-participants-handler', page: PARTICIPANTS_PAGE_NAME };
  }

  async invalidateEnabledForCourse(courseId: number, navOptions?: CoreCourseOptions): Promise<void> {
    // An answer taken from the options did not come from the list, so there is nothing to
    // invalidate.
    if (navOptions?.['participants'] === undefined) await CoreUser.invalidateParticipantsList(courseId);
  }

  async prefetch({ id }: CoreCourseAnyCourse): Promise<void> {
    let offset = 0,
      canLoadMore = true;
    while (canLoadMore) {
      const page = await CoreUser.getParticipants(id, offset, undefined, undefined, true);
      // Advances by the number received, not by a fixed page size: 120 people in pages of 50 are
      // requested at 0, 50 and 100.
      offset += page.participants.length;
      ({ canLoadMore } = page);
    }
  }
}

export const CoreUserCourseOptionHandler = makeSingletonProxy(CoreUserCourseOptionHandlerService);
