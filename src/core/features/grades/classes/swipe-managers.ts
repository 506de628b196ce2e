import type { ActivatedRoute } from '@angular/router';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import { CoreUserParticipantsSource } from '@/core/features/user/classes/participants-source';
import { CoreUserSwipeItemsManager } from '@/core/features/user/classes/swipe-manager';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreGradesCourseGrade } from '../types';
import { CoreGradesCoursesSource } from './courses-source';

/** Leads from the grades of one course to those of the next. */
export class CoreGradesCourseCoursesSwipeManager extends CoreSwipeNavigationItemsManager<
  CoreGradesCourseGrade,
  CoreGradesCoursesSource
> {
  constructor() {
    super(CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(CoreGradesCoursesSource, []));
  }

  getPageTitle(): string | undefined {
    return this.getSelectedItem()?.courseFullName;
  }
}

/** Leads from the grades of one participant to those of the next. */
export class CoreGradesCourseParticipantsSwipeManager extends CoreUserSwipeItemsManager {
  constructor(courseId: number, search?: string) {
    super(
      CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(
        CoreUserParticipantsSource,
        search === undefined ? [courseId] : [courseId, search],
      ),
    );
  }

  getPageTitle(): string | undefined {
    return this.getSelectedItem()?.fullname;
  }
}

export type CoreGradesCourseSwipeManager =
  CoreGradesCourseCoursesSwipeManager | CoreGradesCourseParticipantsSwipeManager;

/** Finds out where swipes on the grades of a course lead. That depends on the list from which they were opened. */
export function createSwipeManager(route: ActivatedRoute, courseId: number): CoreGradesCourseSwipeManager | undefined {
  const list: unknown = route.snapshot.data['swipeManagerSource'] ?? route.snapshot.parent?.data['swipeManagerSource'];
  if (list === 'courses') return new CoreGradesCourseCoursesSwipeManager();
  if (list !== 'participants') return undefined;

  const search = CoreNavigator.getRouteParam<string | number>('search', { route });
  return new CoreGradesCourseParticipantsSwipeManager(courseId, search === undefined ? undefined : String(search));
}
