/*
 * Reads the courses of the user, the recently opened ones and those with a certain custom field,
 * and stores changes that the user makes to them. Each answer with the full list of the user's
 * courses passes through one private method, which remembers the ids by account and triggers an
 * event when courses were added or removed. The remembered ids then serve callers that need no
 * more than ids. Changes by the user are written to the site first, and then to the stored lists.
 */
import { Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { CoreRxUtils } from '@/core/singletons/streams';
import { EVENT_MY_COURSES_CHANGED } from '../../constants';
import type { CoreCoursesEnrolledCourse, CoreCoursesListedCourse } from '../../types';
import { getRecentCoursesCacheKey, getUserCoursesCacheKey } from './cache-keys';
import { RECENT_PER_PAGE } from './paging';

/**
 * A user id or limit of 0 counts as not given: the account's own user and the default limit are
 * used then.
 */
export interface CoreCoursesGetRecentCoursesOptions extends CoreCourseReadOptions {
  userId?: number;
  offset?: number;
  limit?: number;
  /** Such as "fullname DESC". */
  sort?: string;
}

/** One of the user's courses, as the site sends it. */
type EnrolledCourseAnswer = Omit<CoreCoursesEnrolledCourse, 'categoryid'> & { category?: number };

/** The courses that the user is enrolled in. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesEnrolled {
  /** Ids of the courses in the last answer, by account. */
  private readonly knownIds = new Map<string, Set<number>>();

  /**
   * Each answer that arrives is compared with the one before it, so a subscriber that gets several
   * answers can cause an event for each of them.
   */
  getUserCoursesObservable({ siteId, readingStrategy }: CoreCourseReadOptions = {}): Observable<
    CoreCoursesEnrolledCourse[]
  > {
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      // Sites before 3.7 get only the user id. Spreading false adds nothing to the object.
      const params = {
        userid: site.getUserId(),
        ...(site.isVersionGreaterEqualThan('3.7') && { returnusercount: false }),
      };
      // The reading strategy is spread last, so its settings win over those above it.
      return site
        .readObservable<EnrolledCourseAnswer[]>('core_enrol_get_users_courses', params, {
          cacheKey: getUserCoursesCacheKey(),
          getCacheUsingCacheKey: true,
          updateFrequency: CoreSiteUpdateFrequency.RARELY,
          ...CoreSites.getReadingStrategyPreSets(readingStrategy),
        })
        .pipe(
          map((answer) => {
            // The site calls the field "category", while the rest of the app reads "categoryid".
            // The other fields are copied unchanged.
            const courses = answer.map(({ category, ...course }): CoreCoursesEnrolledCourse => ({
              ...course,
              categoryid: category,
            }));
            // The id comes from the site itself, because the siteId of the caller may be
            // undefined.
            this.announceChanges(courses, site.getId());
            return courses;
          }),
        );
    });
  }

  getUserCourses(
    preferCache = false,
    siteId?: string,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<CoreCoursesEnrolledCourse[]> {
    // An explicit strategy wins over preferCache. Without both, the strategy stays undefined.
    const strategy = readingStrategy ?? (preferCache ? CoreSitesReadingStrategy.PREFER_CACHE : undefined);
    return CoreRxUtils.promiseOfFirstValue(this.getUserCoursesObservable({ siteId, readingStrategy: strategy }));
  }

  /**
   * The ids of the user's courses, from a list of any age. All pages of a course need them, and reading the whole list
   * can take long.
   */
  async getUserCoursesIds(siteId?: string): Promise<number[]> {
    const site = await CoreSites.getSite(siteId);
    const known = this.knownIds.get(site.getId());
    // The ids are copied into a new array, so callers can add to it or sort it without touching
    // what is remembered. When nothing is remembered yet, the full list is read, which also fills
    // the memory for the next call.
    return known ? [...known] : (await this.getUserCourses(true, siteId)).map(({ id }) => id);
  }

  /** One course of the user. Rejects when the user is not enrolled in it. */
  async getUserCourse(id: number, preferCache?: boolean, siteId?: string): Promise<CoreCoursesEnrolledCourse> {
    // Catches 0, NaN and undefined before a request is made.
    if (!id) throw new CoreError('Invalid id parameter on getUserCourse');

    // The id is converted because a string may arrive at run time, and "7" would never equal 7 in
    // the strict comparison.
    const course = (await this.getUserCourses(preferCache, siteId)).find((candidate) => candidate.id === Number(id));
    if (!course) throw new CoreError('Course not found on core_enrol_get_users_courses');
    return course;
  }

  async invalidateUserCourses(siteId?: string): Promise<void> {
    await invalidate(getUserCoursesCacheKey(), siteId);
  }

  /** The user's courses that have a certain value in a custom field of the site. */
  getEnrolledCoursesByCustomFieldObservable(
    customFieldName: string,
    customFieldValue: string,
    options: CoreCourseReadOptions = {},
  ): Observable<CoreCoursesListedCourse[]> {
    // The network is preferred here unless the caller chooses otherwise. The other reads in this
    // class leave the strategy undefined.
    const { siteId, readingStrategy = CoreSitesReadingStrategy.PREFER_NETWORK } = options;
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      const params = {
        classification: 'customfield',
        customfieldname: customFieldName,
        customfieldvalue: customFieldValue,
      };
      return site
        .readObservable<{ courses: CoreCoursesListedCourse[] }>(
          'core_course_get_enrolled_courses_by_timeline_classification',
          params,
          CoreSites.getReadingStrategyPreSets(readingStrategy),
        )
        .pipe(map(({ courses }) => courses));
    });
  }

  getEnrolledCoursesByCustomField(
    customFieldName: string,
    customFieldValue: string,
    siteId?: string,
  ): Promise<CoreCoursesListedCourse[]> {
    return CoreRxUtils.promiseOfFirstValue(
      this.getEnrolledCoursesByCustomFieldObservable(customFieldName, customFieldValue, { siteId }),
    );
  }

  /** The courses that somebody has opened last. */
  getRecentCoursesObservable(options: CoreCoursesGetRecentCoursesOptions = {}): Observable<CoreCoursesListedCourse[]> {
    const { userId, offset = 0, limit, sort, siteId, readingStrategy } = options;
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      // The user is settled before the key is built, so leaving it out and passing the account's
      // own id lead to the same key. The key holds neither offset, limit nor sort order.
      const userid = userId || site.getUserId();
      const params = { userid, offset, limit: limit || RECENT_PER_PAGE, sort };
      return site.readObservable<CoreCoursesListedCourse[]>('core_course_get_recent_courses', params, {
        cacheKey: getRecentCoursesCacheKey(userid),
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      });
    });
  }

  getRecentCourses(options?: CoreCoursesGetRecentCoursesOptions): Promise<CoreCoursesListedCourse[]> {
    return CoreRxUtils.promiseOfFirstValue(this.getRecentCoursesObservable(options));
  }

  async invalidateRecentCourses(userId?: number, siteId?: string): Promise<void> {
    // The site is needed first, because its user completes the key when no user is given.
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(getRecentCoursesCacheKey(userId || site.getUserId()));
  }

  async setFavouriteCourse(id: number, favourite: boolean, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // If this write fails, the method rejects here and the stored lists keep their old state.
    await site.write(
      'core_course_set_favourite_courses',
      { courses: [{ id, favourite }] },
      { responseExpected: false },
    );
    await this.rememberCourseState(id, { isfavourite: favourite }, siteId);
  }

  /**
   * Tells the stored lists what the user has just changed. The connection may be lost before they are read again. Never
   * rejects.
   */
  async rememberCourseState(
    courseId: number,
    state: Pick<CoreCoursesEnrolledCourse, 'hidden' | 'isfavourite'>,
    siteId?: string,
  ): Promise<void> {
    // The change is made in place, and only to the fields in the given state: { isfavourite: true
    // } leaves "hidden" as it was. Lists without the course stay the same. Both lists are handled
    // on their own, so a failure in one doesn't keep the other from being updated.
    const site = await CoreSites.getSite(siteId);
    const change = (courses: CoreCoursesEnrolledCourse[]): void => {
      const course = courses.find(({ id }) => id === courseId);
      if (course) Object.assign(course, state);
    };
    await CoreUtils.allPromisesIgnoringErrors(
      [getUserCoursesCacheKey(), getRecentCoursesCacheKey(site.getUserId())].map((key) =>
        site.changeInCache(key, change),
      ),
    );
  }

  /**
   * The first answer for an account is only remembered, as there is nothing to compare it with.
   * Later, known ids 3 and 5 and a new answer with 5 and 8 give added [8] and removed [3]. Other
   * changes to a course, such as its name, trigger nothing.
   */
  private announceChanges(courses: CoreCoursesEnrolledCourse[], siteId: string): void {
    const ids = new Set(courses.map(({ id }) => id));
    const known = this.knownIds.get(siteId);
    // Stored before the event is triggered, so that listeners who ask for the ids get the new
    // ones.
    this.knownIds.set(siteId, ids);
    if (!known) return;

    const added = [...ids].filter((id) => !known.has(id));
    const removed = [...known].filter((id) => !ids.has(id));
    if (added.length || removed.length) CoreEvents.trigger(EVENT_MY_COURSES_CHANGED, { added, removed }, siteId);
  }
}
