import { inject, Injectable, type Type } from '@angular/core';
import { catchError, map, type Observable, of } from 'rxjs';
import { chainRequests } from '@/core/classes/site/chain-requests';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreRxUtils } from '@/core/singletons/streams';
import type { CoreCoursesBasicCourse, CoreCoursesEnrolledCourse, CoreCoursesListedCourse } from '../types';
import { CoreCourses } from './courses';
import { CoreCoursesLooks } from './courses-helper/looks';

/** Id of the entry for all courses in a filter. */
const ALL_COURSES_ID = -1;

export interface CoreCoursesListOptions extends CoreCourseReadOptions {
  /**
   * "fullname", "shortname", "lastaccess" or "timemodified". With any other value, the courses keep the order of the
   * site.
   */
  sort?: string;
  /** The largest number of courses; 0 for all. */
  slice?: number;
  /** "isfavourite" for the user's favourite courses only. */
  filter?: string;
  loadCategoryNames?: boolean;
}

type DatedCourse = Pick<CoreCoursesEnrolledCourse, 'completed' | 'startdate' | 'enddate'>;

/** Prepares lists of courses for being shown. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesHelperProvider {
  private readonly looks = inject(CoreCoursesLooks);

  readonly loadCourseColorAndImage = this.looks.loadCourseColorAndImage.bind(this.looks);
  readonly loadCoursesColorAndImage = this.looks.loadCoursesColorAndImage.bind(this.looks);
  readonly loadCourseSiteColors = this.looks.loadCourseSiteColors.bind(this.looks);

  /** The user's courses, with everything that lists show about them. */
  getUserCoursesWithOptionsObservable(options: CoreCoursesListOptions = {}): Observable<CoreCoursesEnrolledCourse[]> {
    const { siteId, readingStrategy, loadCategoryNames = false } = options;
    return CoreCourses.getUserCoursesObservable({ siteId, readingStrategy }).pipe(
      chainRequests(readingStrategy, (allCourses, strategy) => {
        if (!allCourses.length) return of([]);

        const courses = this.filterAndSortCoursesWithOptions([...allCourses], options);
        const readOptions = { siteId, readingStrategy: strategy };
        return CoreRxUtils.combineWhenAllReady(
          this.loadCoursesExtraInfoObservable(courses, loadCategoryNames, readOptions),
          // Requested for all courses and not only for those that are shown. So all pages make the same request, and
          // can use the same answer.
          CoreCourses.getCoursesAdminAndNavOptionsObservable(
            allCourses.map(({ id }) => id),
            readOptions,
          ),
          ...courses.filter(lacksCompletedStatus).map((course) => this.loadCourseCompletedStatus(course, readOptions)),
        ).pipe(
          map(([, { navOptions, admOptions }]) => {
            for (const course of courses)
              Object.assign(course, { navOptions: navOptions[course.id], admOptions: admOptions[course.id] });
            return [...courses];
          }),
        );
      }),
    );
  }

  getUserCoursesWithOptions(
    sort?: string,
    slice?: number,
    filter?: string,
    loadCategoryNames?: boolean,
    options: CoreCourseReadOptions = {},
  ): Promise<CoreCoursesEnrolledCourse[]> {
    return CoreRxUtils.promiseOfFirstValue(
      this.getUserCoursesWithOptionsObservable({ ...options, sort, slice, filter, loadCategoryNames }),
    );
  }

  filterAndSortCoursesWithOptions(
    courses: CoreCoursesEnrolledCourse[],
    { filter, sort = 'fullname', slice = 0 }: CoreCoursesListOptions = {},
  ): CoreCoursesEnrolledCourse[] {
    const wanted = filter === 'isfavourite' ? courses.filter(({ isfavourite }) => isfavourite) : courses;
    if (sort === 'fullname' || sort === 'shortname') {
      wanted.sort((a, b) => a[sort].toLowerCase().localeCompare(b[sort].toLowerCase()));
    } else if (sort === 'lastaccess' || sort === 'timemodified') {
      wanted.sort((a, b) => (b[sort] ?? 0) - (a[sort] ?? 0));
    }
    return slice > 0 ? wanted.slice(0, slice) : wanted;
  }

  /** Adds properties to the user's courses that only the list of all courses has. */
  loadCoursesExtraInfoObservable(
    courses: CoreCoursesEnrolledCourse[],
    loadCategoryNames = false,
    options: CoreCourseReadOptions = {},
  ): Observable<CoreCoursesEnrolledCourse[]> {
    const [first] = courses;
    if (!first || (!loadCategoryNames && (first.overviewfiles !== undefined || first.displayname !== undefined)))
      return of(courses);

    return CoreCourses.getCoursesByFieldObservable('ids', courses.map(({ id }) => id).join(','), options).pipe(
      map((listed) => {
        const byId = new Map(listed.map((course) => [course.id, course]));
        courses.forEach((course) => this.loadCourseExtraInfo(course, byId.get(course.id), loadCategoryNames));
        return courses;
      }),
    );
  }

  loadCoursesExtraInfo(
    courses: CoreCoursesEnrolledCourse[],
    loadCategoryNames = false,
  ): Promise<CoreCoursesEnrolledCourse[]> {
    return CoreRxUtils.promiseOfFirstValue(this.loadCoursesExtraInfoObservable(courses, loadCategoryNames));
  }

  loadCourseExtraInfo(
    course: CoreCoursesEnrolledCourse,
    listed?: CoreCoursesListedCourse,
    loadCategoryNames = false,
  ): void {
    course.displayname = listed?.displayname;
    if (!listed) return;
    course.categoryname = loadCategoryNames ? listed.categoryname : undefined;
    if (!course.overviewfiles?.length) course.overviewfiles = listed.overviewfiles;
  }

  /**
   * Finds out whether the user has completed a course. Does nothing if that is known already, or if the course can't be
   * completed.
   */
  loadCourseCompletedStatus(
    course: CoreCoursesEnrolledCourse,
    options: CoreCourseReadOptions = {},
  ): Observable<CoreCoursesEnrolledCourse> {
    if (!lacksCompletedStatus(course)) return of(course);

    return readCompleted(course.id, options).pipe(
      catchError(() => of(false)),
      map((completed) => {
        course.completed = completed;
        return course;
      }),
    );
  }

  /** @param gracePeriodAfter Number of days for which a course still counts as current after its end. */
  isPastCourse({ completed, enddate }: DatedCourse, gracePeriodAfter = 0): boolean {
    return !!completed || (!!enddate && addDays(enddate, gracePeriodAfter) < CoreSiteClock.now());
  }

  /** @param gracePeriodBefore Number of days for which a course counts as current before its start. */
  isFutureCourse(course: DatedCourse, gracePeriodAfter = 0, gracePeriodBefore = 0): boolean {
    if (this.isPastCourse(course, gracePeriodAfter) || !course.startdate) return false;
    return addDays(course.startdate, -gracePeriodBefore) > CoreSiteClock.now();
  }

  async getMyRouteModule(): Promise<Type<unknown>> {
    return (await import('../my-lazy.module')).CoreCoursesMyLazyModule;
  }

  /** The user's courses for a filter. The first entry stands for all courses. */
  async getCoursesForPopover(courseId?: number): Promise<{ courses: CoreCoursesBasicCourse[]; categoryId?: number }> {
    const courses = await CoreCourses.getUserCourses(false);
    const name = Translate.instant('core.fulllistofcourses');
    const all = { id: ALL_COURSES_ID, fullname: name, shortname: name, categoryid: -1, summary: '', summaryformat: 1 };
    return { courses: [all, ...courses], categoryId: courses.find(({ id }) => id === Number(courseId))?.categoryid };
  }
}

export const CoreCoursesHelper = makeSingletonProxy(CoreCoursesHelperProvider);

/** Whether it is unknown if the user has completed a course that can be completed. */
function lacksCompletedStatus({ completed, enablecompletion }: CoreCoursesEnrolledCourse): boolean {
  return typeof completed !== 'boolean' && (enablecompletion === undefined || !!enablecompletion);
}

/**
 * The same time on another day, in milliseconds. This has to be fast, as it is called several times for each course,
 * and people may have a thousand courses.
 */
function addDays(seconds: number, days: number): number {
  const date = new Date(seconds * 1000);
  return date.setDate(date.getDate() + days);
}

function readCompleted(courseId: number, options: CoreCourseReadOptions): Observable<boolean> {
  // only needed for older sites, as others send this with the list of courses
  return CoreRxUtils.observableFromAsync(async () => {
    const { AddonCourseCompletion } = await import('@/addons/coursecompletion/services/coursecompletion');
    return AddonCourseCompletion.getCompletionObservable(courseId, options).pipe(map(({ completed }) => completed));
  });
}
