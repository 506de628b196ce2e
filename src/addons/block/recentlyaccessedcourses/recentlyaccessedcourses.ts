/*
 * Shows a strip of the courses opened last and keeps its order up to date while the user moves
 * through the app. A load asks for the site's list of recent courses and falls back to the user's
 * courses sorted by last access. Events then change the strip in place where they can, and reload
 * it where they can't.
 */
import { Component, NgModule } from '@angular/core';
import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import { ACTION_ENROL, ACTION_STATE_CHANGED, ACTION_VIEW, STATE_FAVOURITE } from '@/core/features/courses/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import type { CoreCoursesListedCourse, CoreCoursesUpdatedPayload } from '@/core/features/courses/types';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockCoursesStripComponent } from '../classes/courses-strip';

const NAME = 'AddonBlockRecentlyAccessedCoursesComponent';
/**
 * Limits only the fallback in fetchContent; the site's own list of recent courses is not cut here.
 */
const MAX_COURSES = 10;

/** The courses that the user has opened last. */
@Component({
  selector: 'addon-block-recentlyaccessedcourses',
  templateUrl: '../classes/courses-strip.html',
  styleUrl: '../classes/strip.scss',
  standalone: false,
})
export class AddonBlockRecentlyAccessedCoursesComponent extends AddonBlockCoursesStripComponent {
  readonly texts = 'addon.block_recentlyaccessedcourses';
  /**
   * The unique part keeps the element ids apart when the block appears more than once.
   */
  readonly scrollElementId = `addon-block-recentlyaccessedcourses-scroll-${CoreUtils.getUniqueId(`${NAME}-Scroll`)}`;
  override fetchContentDefaultError = 'Error getting recent courses data.';

  constructor() {
    super(NAME);
  }

  /**
   * Has to match the source that fetchContent reads: the recent courses from version 3.8 on, and
   * before that the user's courses, which the fallback sorts.
   */
  async invalidateCourseList(): Promise<void> {
    if (this.site.isVersionGreaterEqualThan('3.8')) await CoreCourses.invalidateRecentCourses();
    else await CoreCourses.invalidateUserCourses();
  }

  async refreshCourseList({ action, courseId, state, value }: CoreCoursesUpdatedPayload): Promise<void> {
    const course = this.courses.find(({ id }) => id === courseId);
    // The site home doesn't count as an opened course, so viewing it changes nothing.
    const isView = action === ACTION_VIEW && courseId !== CoreSites.getCurrentSiteHomeId();
    if (action === ACTION_ENROL || (isView && !course)) {
      // An opened course that is not in the strip can't be moved, as its data is unknown here, so
      // the list is loaded again.
      await this.refreshContent();
    } else if (course && isView) {
      // The order on screen is corrected at once without a request. The invalidation afterwards
      // keeps a later load from restoring the old order.
      this.moveToFront(course);
      await this.invalidateCourseList();
    } else if (course && action === ACTION_STATE_CHANGED && state === STATE_FAVOURITE) {
      course.isfavourite = !!value;
      await this.invalidateCourseList();
    }
  }

  /**
   * Any error of the first request leads to the fallback, whose result goes straight into the
   * strip. Only an error of the fallback itself reaches the caller.
   */
  protected override async fetchContent(watcher: CoreLoadWatcher): Promise<void> {
    const readingStrategy = watcher.getReadingStrategy();
    let courses: CoreCoursesListedCourse[];
    try {
      courses = await watcher.watchRequest(CoreCourses.getRecentCoursesObservable({ readingStrategy }));
    } catch {
      // Older sites have no list of recent courses, but tell for each course when the user was there last.
      this.courses = await watcher.watchRequest(
        CoreCoursesHelper.getUserCoursesWithOptionsObservable({
          sort: 'lastaccess',
          slice: MAX_COURSES,
          loadCategoryNames: this.isConfigOn('displaycategories'),
          readingStrategy,
        }),
      );
      return;
    }
    // Stands outside the try block, so an error in here isn't mistaken for a site without a list
    // of recent courses.
    await this.showCourses(courses, watcher);
  }
}

/**
 * Declares the component, which is not standalone, and supplies the block and course components
 * for the shared strip template.
 */
@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreCoursesComponentsModule],
  declarations: [AddonBlockRecentlyAccessedCoursesComponent],
})
export class AddonBlockRecentlyAccessedCoursesComponentsModule {}
