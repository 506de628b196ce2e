/*
 * Reads what the user can see and do in courses, from two web services that answer in the same
 * form. The combined methods first settle which courses to request, and then use that one list for
 * both services and their cache keys. A single course is widened to all courses of the user when
 * it is among them, which relies on the ids kept by the class for enrolled courses. The methods
 * for one kind of option take the ids exactly as given.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable, of } from 'rxjs';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import type { CoreCourseOptions } from '@/core/features/course/types';
import { CoreSites } from '@/core/services/sites';
import { CoreRxUtils } from '@/core/singletons/streams';
import type { CoreCoursesAdminAndNavOptions, CoreCoursesUserOptions } from '../../types';
import {
  getUserAdministrationOptionsCacheKey,
  getUserAdministrationOptionsCommonCacheKey,
  getUserNavigationOptionsCacheKey,
  getUserNavigationOptionsCommonCacheKey,
} from './cache-keys';
import { CoreCoursesEnrolled } from './enrolled';

/** The options of one course, as the site sends them. */
interface CourseOptionsAnswer {
  id: number;
  options?: { name: string; available: boolean }[];
}

/** What the user can see and do in each course. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesOptions {
  private readonly enrolled = inject(CoreCoursesEnrolled);

  /**
   * The courses for which options are requested. If one of the user's courses is wanted, all of them are requested. So
   * all pages make the same request, and can use the same stored answer.
   */
  async getCourseIdsForAdminAndNavOptions(courseIds: number[], siteId?: string): Promise<number[]> {
    // Only a single id is checked against the courses of the user. Several ids are kept as they
    // are, and the site home is added.
    if (courseIds.length === 1) return this.getCourseIdsIfEnrolled(courseIds[0], siteId);
    if (!courseIds.length) return [];

    const siteHomeId = await CoreSites.getSiteHomeId(siteId);
    // The array of the caller is extended and sorted in place.
    if (!courseIds.includes(siteHomeId)) courseIds.push(siteHomeId);
    // A fixed order makes the cache key independent of the caller's order. With site home 1, both
    // [3, 8] and [8, 3] become [8, 3, 1].
    return courseIds.sort((a, b) => b - a);
  }

  /** If the course is one of the user's, all of these and the site home. Otherwise, only this course. */
  async getCourseIdsIfEnrolled(courseId: number, siteId?: string): Promise<number[]> {
    try {
      const siteHomeId = await CoreSites.getSiteHomeId(siteId);
      const ids = await this.enrolled.getUserCoursesIds(siteId);
      // This happens before the check below, so asking for the site home also gives the full list.
      // The array is a copy, and the remembered ids don't change.
      if (!ids.includes(siteHomeId)) ids.push(siteHomeId);
      // If the user has courses 4 and 12 and the site home is 1, course 4 gives [12, 4, 1], while
      // course 9 gives [9].
      return ids.includes(courseId) ? ids.sort((a, b) => b - a) : [courseId];
    } catch {
      // if the list of courses can't be read, the options of this one are enough
      return [courseId];
    }
  }

  getCoursesAdminAndNavOptionsObservable(
    courseIds: number[],
    options: CoreCourseReadOptions = {},
  ): Observable<CoreCoursesAdminAndNavOptions> {
    return CoreRxUtils.observableFromAsync(async () => {
      // Settled once for both requests, so that their answers cover the same courses.
      const ids = await this.getCourseIdsForAdminAndNavOptions(courseIds, options.siteId);
      const none: CoreCoursesUserOptions = {};
      // Each request falls back to empty options on its own. If one fails, the options from the
      // other still reach the caller. The order of the two must match the names in the map below.
      return CoreRxUtils.combineWhenAllReady(
        CoreRxUtils.defaultOnError(this.getUserNavigationOptionsObservable(ids, options), none),
        CoreRxUtils.defaultOnError(this.getUserAdministrationOptionsObservable(ids, options), none),
      ).pipe(map(([navOptions, admOptions]) => ({ navOptions, admOptions })));
    });
  }

  getCoursesAdminAndNavOptions(courseIds: number[], siteId?: string): Promise<CoreCoursesAdminAndNavOptions> {
    return CoreRxUtils.promiseOfFirstValue(this.getCoursesAdminAndNavOptionsObservable(courseIds, { siteId }));
  }

  /**
   * Neither adds the site home nor sorts. To find the answer that the combined method has stored,
   * the ids must already be in the form that getCourseIdsForAdminAndNavOptions returns.
   */
  getUserNavigationOptionsObservable(
    courseIds: number[],
    options?: CoreCourseReadOptions,
  ): Observable<CoreCoursesUserOptions> {
    return this.read('core_course_get_user_navigation_options', courseIds, getUserNavigationOptionsCacheKey, options);
  }

  getUserNavigationOptions(courseIds: number[], siteId?: string): Promise<CoreCoursesUserOptions> {
    return CoreRxUtils.promiseOfFirstValue(this.getUserNavigationOptionsObservable(courseIds, { siteId }));
  }

  getUserAdministrationOptionsObservable(
    courseIds: number[],
    options?: CoreCourseReadOptions,
  ): Observable<CoreCoursesUserOptions> {
    return this.read(
      'core_course_get_user_administration_options',
      courseIds,
      getUserAdministrationOptionsCacheKey,
      options,
    );
  }

  getUserAdministrationOptions(courseIds: number[], siteId?: string): Promise<CoreCoursesUserOptions> {
    return CoreRxUtils.promiseOfFirstValue(this.getUserAdministrationOptionsObservable(courseIds, { siteId }));
  }

  /**
   * Turns lists into objects for direct lookup: course 4 with the option { name: "badges",
   * available: true } becomes { 4: { badges: true } }. A course without options gets an empty
   * object, and if a name comes twice, the last one counts.
   */
  formatUserAdminOrNavOptions(courses: CourseOptionsAnswer[]): CoreCoursesUserOptions {
    return Object.fromEntries(
      courses.map(({ id, options = [] }): [number, CoreCourseOptions] => [
        id,
        Object.fromEntries(options.map(({ name, available }) => [name, available])),
      ]),
    );
  }

  async invalidateCoursesAdminAndNavOptions(courseIds: number[], siteId?: string): Promise<void> {
    // The ids must be settled as for reading. For a course of the user, a key with only its own id
    // would miss the stored answer for the full list.
    const ids = await this.getCourseIdsForAdminAndNavOptions(courseIds, siteId);
    await Promise.all([
      this.invalidateUserAdministrationOptionsForCourses(ids, siteId),
      this.invalidateUserNavigationOptionsForCourses(ids, siteId),
    ]);
  }

  /**
   * Works on the common start of the keys, so it reaches the answers for all lists of courses. The
   * method below reaches just the one for exactly these ids, in this order.
   */
  async invalidateUserAdministrationOptions(siteId?: string): Promise<void> {
    await invalidateStartingWith(getUserAdministrationOptionsCommonCacheKey(), siteId);
  }

  async invalidateUserAdministrationOptionsForCourses(courseIds: number[], siteId?: string): Promise<void> {
    await invalidate(getUserAdministrationOptionsCacheKey(courseIds), siteId);
  }

  async invalidateUserNavigationOptions(siteId?: string): Promise<void> {
    await invalidateStartingWith(getUserNavigationOptionsCommonCacheKey(), siteId);
  }

  async invalidateUserNavigationOptionsForCourses(courseIds: number[], siteId?: string): Promise<void> {
    await invalidate(getUserNavigationOptionsCacheKey(courseIds), siteId);
  }

  /**
   * The two kinds of options differ only in the web service and the cache key, so both are passed
   * in.
   */
  private read(
    name: string,
    courseIds: number[] | undefined,
    cacheKeyOf: (ids: number[]) => string,
    options: CoreCourseReadOptions = {},
  ): Observable<CoreCoursesUserOptions> {
    // Without courses there is nothing to ask, and the result is empty options without a request.
    if (!courseIds?.length) return of({});

    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(options.siteId);
      return site
        .readObservable<{ courses: CourseOptionsAnswer[] }>(
          name,
          { courseids: courseIds },
          {
            cacheKey: cacheKeyOf(courseIds),
            updateFrequency: CoreSiteUpdateFrequency.RARELY,
            ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
          },
        )
        .pipe(map(({ courses }) => this.formatUserAdminOrNavOptions(courses)));
    });
  }
}
