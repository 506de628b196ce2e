/*
 * Keeps a short list of courses in `courses` and leaves the loading to subclasses. These hand
 * their courses to showCourses, which first merges in the details from the list by ids, then adds
 * the options of the user, with both requests going through the same watcher. Until the component
 * is destroyed, events about changed courses are passed to refreshCourseList. Invalidation works
 * on the ids that `courses` holds at that moment.
 */
import { Directive, type OnDestroy } from '@angular/core';
import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import type { CoreCourseOptions } from '@/core/features/course/types';
import { EVENT_MY_COURSES_UPDATED } from '@/core/features/courses/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreCoursesCardCourse, CoreCoursesUpdatedPayload } from '@/core/features/courses/types';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { invalidateCoursesOfBlock } from './invalidate-courses';

export type AddonBlockStripCourse = CoreCoursesCardCourse & {
  navOptions?: CoreCourseOptions;
  admOptions?: CoreCourseOptions;
};

/** Base of the blocks that show a few courses side by side. Their template is `courses-strip.html`. */
@Directive()
export abstract class AddonBlockCoursesStripComponent extends CoreBlockBaseComponent implements OnDestroy {
  /** What the keys of the block's texts begin with. */
  abstract readonly texts: string;
  abstract readonly scrollElementId: string;
  courses: AddonBlockStripCourse[] = [];

  protected readonly site = CoreSites.getRequiredCurrentSite();
  /**
   * Fields are initialised in order, so `site` has to stay above this one, which reads its id.
   */
  private readonly coursesObserver = CoreEvents.on(
    EVENT_MY_COURSES_UPDATED,
    (payload) => void this.refreshCourseList(payload),
    this.site.getId(),
  );

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.coursesObserver.off();
  }

  /**
   * Before the first load the ids are empty; the list itself is made old even then.
   */
  override async invalidateContent(): Promise<void> {
    await this.invalidateCourses(this.courses.map(({ id }) => id));
  }

  async invalidateCourses(courseIds: number[]): Promise<void> {
    await invalidateCoursesOfBlock(courseIds, () => this.invalidateCourseList());
  }

  abstract invalidateCourseList(): Promise<void>;

  /** Follows what happens to courses on other pages. */
  abstract refreshCourseList(payload: CoreCoursesUpdatedPayload): Promise<void>;

  /** Shows courses. Adds what only the list of all courses tells about them, and what the user can do with them. */
  protected async showCourses(courses: AddonBlockStripCourse[], watcher: CoreLoadWatcher): Promise<void> {
    const ids = courses.map(({ id }) => id);
    const options = { readingStrategy: watcher.getReadingStrategy() };
    const hasCategories = this.isConfigOn('displaycategories');
    const listed = ids.length
      ? await watcher.watchRequest(CoreCourses.getCoursesByFieldObservable('ids', ids.join(','), options))
      : [];
    // Later spreads win: listed details replace those passed in, and the category set here
    // replaces both. A course that isn't listed keeps its own fields.
    this.courses = courses.map((course) => ({
      ...course,
      ...listed.find(({ id }) => id === course.id),
      ...(!hasCategories && { categoryname: '' }),
    }));
    if (!ids.length) return;

    // Keeps this array, as `this.courses` may be replaced while the options are on their way.
    // moveToFront reuses the same objects, so they still get their options.
    const shown = this.courses;
    const { navOptions, admOptions } = await watcher.watchRequest(
      CoreCourses.getCoursesAdminAndNavOptionsObservable(ids, options),
    );
    for (const course of shown)
      Object.assign(course, { navOptions: navOptions[course.id], admOptions: admOptions[course.id] });
  }

  /**
   * Compares objects, not ids, so pass an entry of `courses`; a copy would leave the old entry in
   * as a duplicate. [A, B, C] with C becomes [C, A, B].
   */
  protected moveToFront(course: AddonBlockStripCourse): void {
    this.courses = [course, ...this.courses.filter((other) => other !== course)];
  }
}
