import { type AfterViewInit, Component, type OnDestroy, ViewChild } from '@angular/core';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreGradesCoursesManager } from '../../classes/courses-manager';
import { CoreGradesCoursesSource } from '../../classes/courses-source';
import { CoreGrades } from '../../services/grades';

/** What the user has reached in each course. */
@Component({ selector: 'page-core-grades-courses', templateUrl: './courses.html', standalone: false })
export class CoreGradesCoursesPage implements AfterViewInit, OnDestroy {
  readonly courses = new CoreGradesCoursesManager(
    CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(CoreGradesCoursesSource, []), CoreGradesCoursesPage,
  );

  /** Whether there is no list, because it could not be loaded. */
  loadFailed = false;

  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;

  async ngAfterViewInit(): Promise<void> {
    await this.fetchInitialCourses();
    await this.courses.start(this.splitView);
  }

  ngOnDestroy(): void {
    this.courses.destroy();
  }

  async refreshCourses(refresher?: CoreRefresher): Promise<void> {
    // the list that is there stays when one of them fails
    await CoreUtils.ignoreErrors(CoreGrades.invalidateCoursesGradesData());
    if (this.loadFailed) await this.fetchInitialCourses();
    else await CoreUtils.ignoreErrors(this.courses.reload());
    void refresher?.complete();
  }

  private async fetchInitialCourses(): Promise<void> {
    try {
      await this.courses.load();
      this.loadFailed = false;
    } catch (error) {
      this.loadFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading courses');
    }
  }
}
