/*
 * Shows the favourite courses as a strip, with the list and its template shared through the base
 * class. fetchContent reads the courses and hands them to showCourses. When a course changes,
 * refreshCourseList either edits the shown list itself or loads the content again, and the edits
 * are carried over to the stored answer.
 */
import { Component, NgModule } from '@angular/core';
import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import { ACTION_ENROL, ACTION_STATE_CHANGED, STATE_FAVOURITE } from '@/core/features/courses/constants';
import type { CoreCoursesUpdatedPayload } from '@/core/features/courses/types';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockCoursesStripComponent } from '../classes/courses-strip';
import { AddonBlockStarredCourses } from './services/starredcourses';

/** The favourite courses of the user. */
@Component({
  selector: 'addon-block-starredcourses',
  templateUrl: '../classes/courses-strip.html',
  styleUrl: '../classes/strip.scss',
  standalone: false,
})
export class AddonBlockStarredCoursesComponent extends AddonBlockCoursesStripComponent {
  readonly texts = 'addon.block_starredcourses';
  /**
   * Each instance asks for its own id, so two strips on one page do not share a scroll element.
   */
  readonly scrollElementId = `addon-block-starredcourses-scroll-${CoreUtils.getUniqueId('AddonBlockStarredCoursesComponent-Scroll')}`;
  override fetchContentDefaultError = 'Error getting starred courses data.';

  constructor() {
    super('AddonBlockStarredCoursesComponent');
  }

  async invalidateCourseList(): Promise<void> {
    await AddonBlockStarredCourses.invalidateStarredCourses();
  }

  /**
   * Only a new enrolment or a change of the favourite state matters here, and other updates are
   * ignored.
   */
  async refreshCourseList({ action, courseId, state, value }: CoreCoursesUpdatedPayload): Promise<void> {
    const isFavourite = action === ACTION_STATE_CHANGED && state === STATE_FAVOURITE;
    if (action !== ACTION_ENROL && !isFavourite) return;

    // The result is false for an enrolment and undefined for a favourite that is not shown. In
    // both cases the event has only an id and no course to show, so the list is loaded again.
    const course = isFavourite && this.courses.find(({ id }) => id === courseId);
    if (!course) {
      await this.refreshContent();
      return;
    }
    course.isfavourite = !!value;
    // With courses 4, 7 and 9 shown, marking 7 again moves it to the front, and unmarking it
    // leaves 4 and 9.
    if (value) {
      this.moveToFront(course);
    } else {
      this.courses = this.courses.filter((other) => other !== course);
      // Runs before the invalidation, so that the stored list no longer has the course if it must
      // be used without a connection. An error is ignored, because the shown list is already right
      // and the invalidation below still has to run.
      await CoreUtils.ignoreErrors(AddonBlockStarredCourses.forgetCourse(course.id));
    }
    // The list was changed by hand, so the stored answer is marked for reading again.
    await this.invalidateCourseList();
  }

  protected override async fetchContent(watcher: CoreLoadWatcher): Promise<void> {
    const readingStrategy = watcher.getReadingStrategy();
    // The watcher goes along to showCourses, so that further requests made there can belong to the
    // same load.
    await this.showCourses(
      await watcher.watchRequest(AddonBlockStarredCourses.getStarredCoursesObservable({ readingStrategy })),
      watcher,
    );
  }
}

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreCoursesComponentsModule],
  declarations: [AddonBlockStarredCoursesComponent],
})
export class AddonBlockStarredCoursesComponentsModule {}
