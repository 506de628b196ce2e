/*
 * Loads the list of courses with grades and connects it to the split view. The list, its selection
 * and its reloads all go through the one `courses` manager, while `loadFailed` decides how a
 * refresh treats errors.
 */
import { type AfterViewInit, Component, type OnDestroy, ViewChild } from '@angular/core';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreGradesCoursesManager } from '../../classes/courses-manager';
import { CoreGradesCoursesSource } from '../../classes/courses-source';
import { CoreGrades } from '../../services/grades';

/** The user's grades in all courses. */
@Component({ selector: 'page-core-grades-courses', templateUrl: './courses.html', standalone: false })
export class CoreGradesCoursesPage implements AfterViewInit, OnDestroy {
  readonly courses = new CoreGradesCoursesManager(
    CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(CoreGradesCoursesSource, []),
    CoreGradesCoursesPage,
  );

  /** Whether the list could not be loaded, and there is no old one to show. */
  loadFailed = false;

  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;

  /**
   * Runs after the view is ready, as `splitView` isn't set earlier. A failed load is handled
   * inside `fetchInitialCourses`, so the manager is started in that case too.
   */
  async ngAfterViewInit(): Promise<void> {
    await this.fetchInitialCourses();
    await this.courses.start(this.splitView);
  }

  ngOnDestroy(): void {
    this.courses.destroy();
  }

  async refreshCourses(refresher?: CoreRefresher): Promise<void> {
    // if one of these fails, the old list stays
    await CoreUtils.ignoreErrors(CoreGrades.invalidateCoursesGradesData());
    // Without an old list, a new failure has to be shown again; with one, it is ignored.
    if (this.loadFailed) await this.fetchInitialCourses();
    else await CoreUtils.ignoreErrors(this.courses.reload());
    // Reached after failures too, as both branches handle them.
    void refresher?.complete();
  }

  private async fetchInitialCourses(): Promise<void> {
    try {
      await this.courses.load();
      // Cleared only after success, so the flag stays set during a retry.
      this.loadFailed = false;
    } catch (error) {
      this.loadFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading courses');
    }
  }
}
