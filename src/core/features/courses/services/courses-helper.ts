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

/** Id of the entry that stands for all courses in a filter. */
export const ALL_COURSES_ID = -1;

export interface CoreCoursesListOptions extends CoreCourseReadOptions {
  /** "fullname", "shortname", "lastaccess" or "timemodified". With any other the order of the site stays. */
  sort?: string;
  /** How many to keep; 0 for all. */
  slice?: number;
  /** "isfavourite" for the user's favourites only. */
  filter?: string;
  loadCategoryNames?: boolean;
}

type DatedCourse = Pick<CoreCoursesEnrolledCourse, 'completed' | 'startdate' | 'enddate'>;

/** Prepares lists of courses for the screen. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesHelperProvider {
  private readonly looks = inject(CoreCoursesLooks);

  readonly loadCourseColorAndImage = this.looks.loadCourseColorAndImage.bind(this.looks);
  readonly loadCoursesColorAndImage = this.looks.loadCoursesColorAndImage.bind(this.looks);
  readonly loadCourseSiteColors = this.looks.loadCourseSiteColors.bind(this.looks);

  /** The user's courses with all that a list shows of them. */
  getUserCoursesWithOptionsObservable(options: CoreCoursesListOptions = {}): Observable<CoreCoursesEnrolledCourse[]> {
    const { siteId, readingStrategy, loadCategoryNames = false } = options;
    return CoreCourses.getUserCoursesObservable({ siteId, readingStrategy }).pipe(
      chainRequests(readingStrategy, (allCourses, strategy) => {
        if (!allCourses.length) return of([]);

        const courses = this.filterAndSortCoursesWithOptions([...allCourses], options);
        const readOptions = { siteId, readingStrategy: strategy };
        return CoreRxUtils.combineWhenAllReady(
          this.loadCoursesExtraInfoObservable(courses, loadCategoryNames, readOptions),
          // for all of them, as every page asks for the same
          CoreCourses.getCoursesAdminAndNavOptionsObservable(allCourses.map(({ id }) => id), readOptions),
          ...courses.filter(lacksCompletedStatus).map((course) => this.loadCourseCompletedStatus(course, readOptions)),
        ).pipe(map(([, { navOptions, admOptions }]) => {
          for (const course of courses) Object.assign(course, { navOptions: navOptions[course.id], admOptions: admOptions[course.id] });
          return [...courses];
        }));
      }),
    );
  }

  getUserCoursesWithOptions(
    sort?: string, slice?: number, filter?: string, loadCategoryNames?: boolean, options: CoreCourseReadOptions = {},
  ): Promise<CoreCoursesEnrolledCourse[]> {
    return CoreRxUtils.promiseOfFirstValue(
      this.getUserCoursesWithOptionsObservable({ ...options, sort, slice, filter, loadCategoryNames }),
    );
  }

  filterAndSortCoursesWithOptions(
    courses: CoreCoursesEnrolledCourse[], { filter, sort = 'fullname', slice = 0 }: CoreCoursesListOptions = {},
  ): CoreCoursesEnrolledCourse[] {
    const wanted = filter === 'isfavourite' ? courses.filter(({ isfavourite }) => isfavourite) : courses;
    if (sort === 'fullname' || sort === 'shortname') {
      wanted.sort((a, b) => a[sort].toLowerCase().localeCompare(b[sort].toLowerCase()));
    } else if (sort === 'lastaccess' || sort === 'timemodified') {
      wanted.sort((a, b) => (b[sort] ?? 0) - (a[sort] ?? 0));
    }
    return slice > 0 ? wanted.slice(0, slice) : wanted;
  }

  /** Adds to the user's courses what only the list of all courses says. */
  loadCoursesExtraInfoObservable(
    courses: CoreCoursesEnrolledCourse[], loadCategoryNames = false, options: CoreCourseReadOptions = {},
  ): Observable<CoreCoursesEnrolledCourse[]> {
    const [first] = courses;
    if (!first || (!loadCategoryNames && (first.overviewfiles !== undefined || first.displayname !== undefined))) return of(courses);

    return CoreCourses.getCoursesByFieldObservable('ids', courses.map(({ id }) => id).join(','), options).pipe(map((listed) => {
      const byId = new Map(listed.map((course) => [course.id, course]));
      courses.forEach((course) => this.loadCourseExtraInfo(course, byId.get(course.id), loadCategoryNames));
      return courses;
    }));
  }

  loadCoursesExtraInfo(courses: CoreCoursesEnrolledCourse[], loadCategoryNames = false): Promise<CoreCoursesEnrolledCourse[]> {
    return CoreRxUtils.promiseOfFirstValue(this.loadCoursesExtraInfoObservable(courses, loadCategoryNames));
  }

  loadCourseExtraInfo(course: CoreCoursesEnrolledCourse, listed?: CoreCoursesListedCourse, loadCategoryNames = false): void {
    course.displayname = listed?.displayname;
    if (!listed) return;
    course.categoryname = loadCategoryNames ? listed.categoryname : undefined;
    if (!course.overviewfiles?.length) course.overviewfiles = listed.overviewfiles;
  }

  /** Finds out whether the user has completed a course, unless that is known or can't be. */
  loadCourseCompletedStatus(course: CoreCoursesEnrolledCourse, options: CoreCourseReadOptions = {}): Observable<CoreCoursesEnrolledCourse> {
    if (!lacksCompletedStatus(course)) return of(course);

    return readCompleted(course.id, options).pipe(catchError(() => of(false)), map((completed) => {
      course.completed = completed;
      return course;
    }));
  }

  /** @param gracePeriodAfter Days for which a course that has ended still counts as going on. */
  isPastCourse({ completed, enddate }: DatedCourse, gracePeriodAfter = 0): boolean {
    return !!completed || (!!enddate && addDays(enddate, gracePeriodAfter) < CoreSiteClock.now());
  }

  /** @param gracePeriodBefore Days for which a course counts as going on before it begins. */
  isFutureCourse(course: DatedCourse, gracePeriodAfter = 0, gracePeriodBefore = 0): boolean {
    if (this.isPastCourse(course, gracePeriodAfter) || !course.startdate) return false;
    return addDays(course.startdate, -gracePeriodBefore) > CoreSiteClock.now();
  }

  async getMyRouteModule(): Promise<Type<unknown>> {
    return (await import('../my-lazy.module')).CoreCoursesMyLazyModule;
  }

  /** The user's courses to choose from, with an entry for all of them first. */
  async getCoursesForPopover(courseId?: number): Promise<{ courses: CoreCoursesBasicCourse[]; categoryId?: number }> {
    const courses = await CoreCourses.getUserCourses(false);
    const name = Translate.instant('core.fulllistofcourses');
    const all = { id: ALL_COURSES_ID, fullname: name, shortname: name, categoryid: -1, summary: '', summaryformat: 1 };
    return { courses: [all, ...courses], categoryId: courses.find(({ id }) => id === Number(courseId))?.categoryid };
  }
}

export const CoreCoursesHelper = makeSingletonProxy(CoreCoursesHelperProvider);

/** Whether the list of courses doesn't say if the user has completed a course that can be completed. */
function lacksCompletedStatus({ completed, enablecompletion }: CoreCoursesEnrolledCourse): boolean {
  return typeof completed !== 'boolean' && (enablecompletion === undefined || !!enablecompletion);
}

/** The same time of another day, in milliseconds. People have a thousand courses, and it is asked for each of them several times. */
function addDays(seconds: number, days: number): number {
  const date = new Date(seconds * 1000);
  return date.setDate(date.getDate() + days);
}

function readCompleted(courseId: number, options: CoreCourseReadOptions): Observable<boolean> {
  return CoreRxUtils.observableFromAsync(async () => { // the sites of today say it in the list itself
    const { AddonCourseCompletion } = await import('@/addons/coursecompletion/services/coursecompletion');
    return AddonCourseCompletion.getCompletionObservable(courseId, options).pipe(map(({ completed }) => completed));
  });
}
