/*
 * Offers the completion page as an entry of a course and answers the questions the course options
 * delegate puts to it. Logging in decides whether the handler is used at all; after that each
 * course is judged by its own settings and by whether its completion can be read. These answers
 * come from AddonCourseCompletion, which is imported only inside the methods that need it, so
 * loading the handler does not load that service.
 */
import { Injectable } from '@angular/core';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import type {
  CoreCourseAccessData,
  CoreCourseOptionsHandler,
  CoreCourseOptionsHandlerData,
} from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseAnyCourse } from '@/core/features/course/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { getErrorCode } from '@/core/services/utils/errors';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_COURSECOMPLETION_NOT_TRACKED, ADDON_COURSECOMPLETION_PAGE_NAME } from '../../constants';

/** Shows people in a course how far they have got. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionCourseOptionHandlerService implements CoreCourseOptionsHandler {
  readonly name = 'AddonCourseCompletion';
  readonly priority = 200;

  async isEnabled(): Promise<boolean> {
    return CoreSites.isLoggedIn();
  }

  async isEnabledForCourse(courseId: number, { type }: CoreCourseAccessData): Promise<boolean> {
    // Guests are turned down before the course is looked up, as that lookup rejects when the user
    // is not enrolled.
    if (type === CoreCourseAccessDataType.ACCESS_GUEST) return false;
    const { AddonCourseCompletion } = await import('../coursecompletion');
    return (
      (await AddonCourseCompletion.isPluginViewEnabledForCourse(courseId)) &&
      AddonCourseCompletion.isPluginViewEnabledForUser(courseId)
    );
  }

  async invalidateEnabledForCourse(courseId: number): Promise<void> {
    // Without a user id the service takes the user of the site, so the stored status of other
    // participants stays valid.
    await (await import('../coursecompletion')).AddonCourseCompletion.invalidateCourseCompletion(courseId);
  }

  getDisplayData(): CoreCourseOptionsHandlerData {
    return {
      title: 'addon.coursecompletion.completionmenuitem',
      class: 'addon-coursecompletion-course-handler',
      page: ADDON_COURSECOMPLETION_PAGE_NAME,
    };
  }

  async prefetch({ id }: CoreCourseAnyCourse): Promise<void> {
    const { AddonCourseCompletion } = await import('../coursecompletion');
    try {
      // There is no parameter for a reading strategy here, so it goes in as pre-sets; the service
      // adds its own cache key and cacheErrors after them.
      await AddonCourseCompletion.getCompletion(
        id,
        undefined,
        CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.ONLY_NETWORK),
      );
    } catch (error) {
      // the page tells the user that completion is not tracked, and needs no other data
      if (getErrorCode(error) !== ADDON_COURSECOMPLETION_NOT_TRACKED) throw error;
    }
  }
}

export const AddonCourseCompletionCourseOptionHandler = makeSingletonProxy(
  AddonCourseCompletionCourseOptionHandlerService,
);
