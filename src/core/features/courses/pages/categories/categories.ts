/*
 * Shows one level of the category tree with the courses in it, taking the category from the route.
 * The categories are read first, then the courses of the current one; at the root there is no
 * current one and the second step is skipped. The courses that were read stay in a private list
 * from which the visible one is derived, so the switch for enrolled courses can be turned back
 * without reading them again. Opening a subcategory navigates to its own address and hands the
 * switch on.
 */
import { Component, type OnInit } from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreTreeNode } from '@/core/services/utils/lists';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { CoreCoursesPageBase } from '../../classes/courses-page';
import { CoreCourses } from '../../services/courses';
import type { CoreCoursesCardCourse, CoreCoursesCategory } from '../../types';

/** A category of courses. It lists its subcategories and courses. */
@Component({
  selector: 'page-core-courses-categories',
  templateUrl: './categories.html',
  styles: 'ion-card { margin-block: 8px; }',
  standalone: false,
})
export class CoreCoursesCategoriesPage extends CoreCoursesPageBase implements OnInit {
  title = Translate.instant('core.courses.categories');
  /** 0 for the list of all main categories. */
  categoryId = 0;
  currentCategory?: CoreCoursesCategory;
  categories: CoreTreeNode<CoreCoursesCategory>[] = [];
  /** The courses of the category that are shown. */
  courses: CoreCoursesCardCourse[] = [];
  showOnlyEnrolled = false;
  categoriesLoaded = false;
  /** Whether the courses could not be read. The page must not say then that there are none. */
  hasFailed = false;

  /**
   * The unfiltered courses. filterEnrolled also compares this reference to notice that the list
   * was replaced while it waited.
   */
  private categoryCourses: CoreCoursesCardCourse[] = [];

  /**
   * Runs once per page, after the first load that got the categories. The title is read at that
   * moment, when it is already the name of the category. For category 5 the url ends in
   * categoryid=5; for the root it has no query.
   */
  private readonly logView = CoreTime.once(
    () =>
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
        ws: 'core_course_get_categories',
        name: this.title,
        data: { categoryid: this.categoryId, category: 'course' },
        url: `/course/index.php${this.categoryId > 0 ? `?categoryid=${this.categoryId}` : ''}`,
      }),
  );

  async ngOnInit(): Promise<void> {
    this.categoryId = CoreNavigator.getRouteNumberParam('id') ?? 0;
    this.showOnlyEnrolled = CoreNavigator.getRouteBooleanParam('enrolled') ?? false;
    await this.fetchCategories();
    this.categoriesLoaded = true;
  }

  async fetchCategories(): Promise<void> {
    try {
      const found = await CoreCourses.getCategories(this.categoryId, true);
      this.currentCategory = found.find(({ id }) => id === this.categoryId);
      const others = found
        .filter((category) => category !== this.currentCategory)
        .sort((a, b) => a.depth - b.depth || a.sortorder - b.sortorder);
      // Depth counts first, so parents come before their children: depth 2 with sortorder 9
      // precedes depth 3 with sortorder 1. The filter made a new array, so the sort leaves the
      // service's answer as it was.
      this.categories = CoreUtils.formatTree(others, 'parent', 'id', this.categoryId);
    } catch (error) {
      this.showError(error, 'core.courses.errorloadcategories');
      this.hasFailed = true;
      return;
    }
    // Without a current category the first operand is false, so no courses are read and nothing
    // counts as failed. A failed course read sets the flag but leaves the categories on show.
    this.hasFailed = !!this.currentCategory && !(await this.fetchCourses(this.currentCategory));
    this.logView();
  }

  async refreshCategories(refresher?: CoreRefresher): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      CoreCourses.invalidateUserCourses(),
      CoreCourses.invalidateCategories(this.categoryId, true),
      CoreCourses.invalidateCoursesByField('category', this.categoryId),
      CoreSites.getRequiredCurrentSite().invalidateConfig(),
    ]);
    await this.fetchCategories();
    await refresher?.complete();
  }

  async openCategory(categoryId: number): Promise<void> {
    await CoreNavigator.navigateToSitePath(`courses/categories/${categoryId}`, {
      params: { enrolled: this.showOnlyEnrolled },
    });
  }

  async filterEnrolled(): Promise<void> {
    if (!this.showOnlyEnrolled) {
      this.courses = this.categoryCourses;
      return;
    }
    const { categoryCourses } = this;
    // A missing progress doesn't tell whether the user is enrolled, so each such course is looked
    // up. A failed lookup leaves its course as it was and doesn't reject the whole batch.
    await Promise.all(
      categoryCourses
        .filter(({ progress }) => progress === undefined)
        .map(async (course) => {
          try {
            const { progress, completionusertracked } = await CoreCourses.getUserCourse(course.id);
            Object.assign(course, { progress, completionusertracked });
          } catch {
            // as far as the app knows, the user isn't enrolled
          }
        }),
    );
    // the user may have changed the switch or the category meanwhile
    if (this.showOnlyEnrolled && categoryCourses === this.categoryCourses) {
      // The key counts, not its value: an enrolled course without progress got the key from
      // Object.assign with undefined as its value, and stays in the list.
      this.courses = categoryCourses.filter((course) => 'progress' in course);
    }
  }

  protected override reload(): Promise<void> {
    return this.fetchCategories();
  }

  /** Reads the courses of the category. Answers whether that was possible. */
  private async fetchCourses({ id, name }: CoreCoursesCategory): Promise<boolean> {
    this.title = name;
    try {
      this.categoryCourses = await CoreCourses.getCoursesByField('category', id);
      await this.filterEnrolled();
      return true;
    } catch (error) {
      this.showError(error, 'core.courses.errorloadcourses');
      return false;
    }
  }
}
