/*
 * Reads the favourite courses of the user from a site and looks after the stored answer. That
 * answer can be invalidated, so that it is read anew, or edited in place by forgetCourse. These
 * ways all go through one cache key.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreRxUtils } from '@/core/singletons/streams';
import type { AddonBlockStripCourse } from '../../classes/courses-strip';

const ROOT_CACHE_KEY = 'AddonBlockStarredCourses::';

/** Reads the favourite courses of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockStarredCoursesProvider {
  /**
   * The site has to be found first, which is asynchronous, so the observable is wrapped. The
   * courses are passed on as the site sends them.
   */
  getStarredCoursesObservable({ siteId, readingStrategy }: CoreCourseReadOptions = {}): Observable<
    AddonBlockStripCourse[]
  > {
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      return site.readObservable<AddonBlockStripCourse[]>(
        'block_starredcourses_get_starred_courses',
        {},
        {
          cacheKey: this.getStarredCoursesCacheKey(),
          ...CoreSites.getReadingStrategyPreSets(readingStrategy),
        },
      );
    });
  }

  /**
   * Takes only the first value of the observable. Code that wants later answers as well has to
   * subscribe to the observable.
   */
  getStarredCourses(siteId?: string): Promise<AddonBlockStripCourse[]> {
    return CoreRxUtils.promiseOfFirstValue(this.getStarredCoursesObservable({ siteId }));
  }

  async invalidateStarredCourses(siteId?: string): Promise<void> {
    await invalidate(this.getStarredCoursesCacheKey(), siteId);
  }

  /** Takes a course out of the stored list. The connection may be lost before the list is read again. */
  async forgetCourse(courseId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // The stored answer is replaced by a list without the course, and the others keep their order.
    // A course that is not in the list changes nothing.
    await site.changeInCache<AddonBlockStripCourse[]>(this.getStarredCoursesCacheKey(), (courses) =>
      courses.filter(({ id }) => id !== courseId),
    );
  }

  /**
   * Reading, invalidating and editing must agree on this key, or a change would miss the stored
   * answer.
   */
  getStarredCoursesCacheKey(): string {
    return `${ROOT_CACHE_KEY}starredcourses`;
  }
}

export const AddonBlockStarredCourses = makeSingletonProxy(AddonBlockStarredCoursesProvider);
