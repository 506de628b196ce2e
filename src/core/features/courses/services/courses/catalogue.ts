/*
 * Reads courses, categories and search results from the site, and makes stored answers old again.
 * A request by id first goes through the options class, which may widen one course to all courses
 * of the user. The answer is then filtered back to what the caller wanted, and sorted. Reading and
 * invalidating by field both take this detour, because the cache key is built from the widened
 * request and not from the caller's values.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreSites } from '@/core/services/sites';
import { CoreRxUtils } from '@/core/singletons/streams';
import type { CoreCoursesCategory, CoreCoursesListedCourse, CoreCoursesSearchResult } from '../../types';
import { getCategoriesCacheKey, getCoursesByFieldCacheKey, getCoursesCacheKey } from './cache-keys';
import { CoreCoursesOptions } from './options';
import { SEARCH_PER_PAGE } from './paging';

/**
 * What to look for: a field of courses, like "id", "ids" or "category", and its value. Both are empty for all courses.
 */
interface FieldParams {
  field: string;
  value: number | string;
}

/** Reads all courses of the site that the user may know about. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesCatalogue {
  private readonly options = inject(CoreCoursesOptions);

  /**
   * Resolves to an empty list without a request when no ids are given. The order of the ids is
   * part of the cache key, so [3, 8] and [8, 3] are stored apart, and invalidateCourses needs the
   * same order as the read.
   */
  async getCourses(ids: number[], siteId?: string): Promise<CoreCoursesListedCourse[]> {
    // Types don't hold at run time. A plain number has no length, so without this check it would
    // give an empty list instead of an error.
    if (!Array.isArray(ids)) throw new CoreError('ids parameter should be an array');
    if (!ids.length) return [];

    const site = await CoreSites.getSite(siteId);
    return site.read<CoreCoursesListedCourse[]>(
      'core_course_get_courses',
      { options: { ids } },
      {
        cacheKey: getCoursesCacheKey(ids),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
      },
    );
  }

  /**
   * Asks for a list of one id, so it shares its stored answer with getCourses([id]). Rejects when
   * the site sends no course.
   */
  async getCourse(id: number, siteId?: string): Promise<CoreCoursesListedCourse> {
    return first(await this.getCourses([id], siteId), 'core_course_get_courses');
  }

  async invalidateCourses(ids: number[], siteId?: string): Promise<void> {
    await invalidate(getCoursesCacheKey(ids), siteId);
  }

  async invalidateCourse(id: number, siteId?: string): Promise<void> {
    await this.invalidateCourses([id], siteId);
  }

  getCoursesByFieldObservable(
    field = '',
    value: number | string = '',
    { siteId, readingStrategy }: CoreCourseReadOptions = {},
  ): Observable<CoreCoursesListedCourse[]> {
    const name = 'core_course_get_courses_by_field';
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      const asked = await this.fixCoursesByFieldParams(field, value, siteId);
      // True when more is requested than the caller wanted. If the user has courses 7 and 9 and
      // the site home is 1, "id" 7 becomes "ids" "9,7,1", and the answer must be cut back to
      // course 7. The values are compared as strings because a caller may pass either a number or
      // a string.
      const hasMore = asked.field === 'ids' && (field !== asked.field || String(value) !== String(asked.value));
      const wanted = hasMore ? new Set(idsOf(value)) : undefined;
      // Without a field, the value is sent empty too, whatever the caller passed.
      const params = { field: asked.field, value: asked.field ? asked.value : '' };

      return site
        .readObservable<{ courses?: CoreCoursesListedCourse[] }>(name, params, {
          cacheKey: getCoursesByFieldCacheKey(asked.field, asked.value),
          updateFrequency: CoreSiteUpdateFrequency.RARELY,
          ...CoreSites.getReadingStrategyPreSets(readingStrategy),
        })
        .pipe(
          map(({ courses }) => {
            // A missing list counts as a failure, while an empty list is a valid answer.
            if (!courses) throw new CoreError(`WS ${name} failed`);
            // Without a set of wanted ids, each course is kept. The filter makes a new array, so
            // the sorting doesn't reorder the list that was received.
            return courses.filter(({ id }) => wanted?.has(id) ?? true).sort(compareCourses);
          }),
        );
    });
  }

  getCoursesByField(field?: string, value?: number | string, siteId?: string): Promise<CoreCoursesListedCourse[]> {
    return CoreRxUtils.promiseOfFirstValue(this.getCoursesByFieldObservable(field, value, { siteId }));
  }

  async getCourseByField(field?: string, value?: number | string, siteId?: string): Promise<CoreCoursesListedCourse> {
    return first(await this.getCoursesByField(field, value, siteId), 'core_course_get_courses_by_field');
  }

  /**
   * When one of the user's courses is requested, requests all of them instead. So all pages make the same request, and
   * can use the same stored answer.
   */
  async fixCoursesByFieldParams(field = '', value: number | string = '', siteId?: string): Promise<FieldParams> {
    // Other fields, and requests for all courses, are left as they are.
    if (field !== 'id' && field !== 'ids') return { field, value };

    const ids = await this.options.getCourseIdsForAdminAndNavOptions(idsOf(value), siteId);
    // The ids [9, 7, 1] become "ids" with "9,7,1". A single course that is not one of the user's
    // stays "id" with a number.
    return ids.length > 1 ? { field: 'ids', value: ids.join(',') } : { field: 'id', value: Number(ids[0]) };
  }

  /** Makes the stored answer for a field old. Without a field, that is the list of all courses. */
  async invalidateCoursesByField(field = '', value: number | string = '', siteId?: string): Promise<void> {
    // A field without a value names no stored answer, so there is nothing to do. The number 0 does
    // count as a value.
    if (field && value === '') return;

    // The key must come from the same widened request as when reading. With the caller's own id,
    // it would miss the answer that is stored for all courses of the user.
    const asked = await this.fixCoursesByFieldParams(field, value, siteId);
    await invalidate(getCoursesByFieldCacheKey(asked.field, asked.value), siteId);
  }

  /** @param categoryId 0 for the main categories. */
  async getCategories(categoryId: number, addSubcategories = false, siteId?: string): Promise<CoreCoursesCategory[]> {
    const site = await CoreSites.getSite(siteId);
    // Category 0 is no category itself, so its children are requested by "parent". Category 5 is
    // requested by its own "id".
    const params = {
      criteria: [{ key: categoryId === 0 ? 'parent' : 'id', value: categoryId }],
      addsubcategories: addSubcategories,
    };
    return site.read<CoreCoursesCategory[]>('core_course_get_categories', params, {
      cacheKey: getCategoriesCacheKey(categoryId, addSubcategories),
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
    });
  }

  async invalidateCategories(categoryId: number, addSubcategories?: boolean, siteId?: string): Promise<void> {
    await invalidate(getCategoriesCacheKey(categoryId, addSubcategories), siteId);
  }

  /** @param page The first one is 0. */
  async search(
    text: string,
    page = 0,
    perPage: number = SEARCH_PER_PAGE,
    limitToEnrolled = false,
    siteId?: string,
  ): Promise<CoreCoursesSearchResult> {
    const site = await CoreSites.getSite(siteId);
    const params = {
      criterianame: 'search',
      criteriavalue: text,
      page,
      perpage: perPage,
      limittoenrolled: limitToEnrolled,
    };
    // Results are not taken from the cache, and no cache key is given, so there is no method to
    // invalidate a search.
    const { total, courses } = await site.read<CoreCoursesSearchResult>('core_course_search_courses', params, {
      getFromCache: false,
    });
    return { total, courses };
  }
}

/**
 * Turns an empty answer into an error that names the web service, so callers never get undefined.
 */
function first(courses: CoreCoursesListedCourse[], functionName: string): CoreCoursesListedCourse {
  if (!courses.length) throw new CoreError(`Course not found on ${functionName}`);
  return courses[0];
}

/**
 * The number 7 gives [7], and "9,7" gives [9, 7]. The result has at least one item.
 */
function idsOf(value: number | string): number[] {
  return String(value)
    .split(',')
    .map((id) => parseInt(id, 10));
}

/** Sorts courses as the site does. Courses without a position come last, with the newest first. */
function compareCourses(a: CoreCoursesListedCourse, b: CoreCoursesListedCourse): number {
  // Two missing positions would give Infinity minus Infinity, which is NaN and no order at all, so
  // they are compared by id. With only one missing, the difference is infinite and that course
  // goes last.
  if (a.sortorder === undefined && b.sortorder === undefined) return b.id - a.id;
  return (a.sortorder ?? Infinity) - (b.sortorder ?? Infinity);
}
