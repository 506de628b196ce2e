import { Injectable } from '@angular/core';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { type CoreNavigationOptions, CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import type { CoreCourseAnyCourse, CoreCourseSection } from '../../types';
import type { CoreCourseFormatCurrentSection, CoreCourseFormatHandler } from '../course-format-delegate';

/** Used for formats without a handler, and for methods that a handler doesn't have. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatDefaultHandlerService implements CoreCourseFormatHandler {
  name = 'CoreCourseFormatDefault';
  format = 'default';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getCourseTitle(course: CoreCourseAnyCourse): string {
    return course.fullname ?? '';
  }

  canViewAllSections(): boolean {
    return true;
  }

  displayBlocks(): boolean {
    return true;
  }

  displayCourseIndex(): boolean {
    return true;
  }

  displayRefresher(): boolean {
    return true;
  }

  /** The section that the teacher has highlighted. If there is none, the first one of the list. */
  async getCurrentSection<T extends CoreCourseSection>(
    course: CoreCourseAnyCourse,
    sections: T[],
  ): Promise<CoreCourseFormatCurrentSection<T>> {
    const known =
      'marker' in course ? course : await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', course.id));
    const marker = known?.marker;
    const marked = marker ? sections.find(({ section }) => section === marker) : undefined;
    return { section: marked ?? sections[0], forceSelected: !!marked };
  }

  getSectionHightlightedName(): string {
    return Translate.instant('core.course.highlighted');
  }

  async invalidateData(course: CoreCourseAnyCourse): Promise<void> {
    await CoreCourses.invalidateCoursesByField('id', course.id);
  }

  /**
   * Opens a course. If it is open in the current tab already, it opens again above that page, so that going back leads
   * to where the user was.
   */
  async openCourse(course: CoreCourseAnyCourse, navOptions: CoreNavigationOptions = {}): Promise<void> {
    const tab = CoreNavigator.getCurrentMainMenuTab();
    const depth = navOptions.replace ? 0 : CoreNavigator.getRouteDepth(`/main/${tab}/course/${course.id}`);
    const params = { ...navOptions.params, course };
    await CoreNavigator.navigateToSitePath(`course${'/deep'.repeat(depth)}/${course.id}`, { ...navOptions, params });
  }

  async shouldRefreshWhenCompletionChanges(): Promise<boolean | undefined> {
    return true;
  }
}

export const CoreCourseFormatDefaultHandler = makeSingletonProxy(CoreCourseFormatDefaultHandlerService);
