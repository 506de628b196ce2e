import { Injectable } from '@angular/core';
import { CoreNavigator, type CoreSiteNavigationOptions } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';

/** The contents of courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseProvider {
  /** Opens the page of a course. */
  async openCourse(course: { id: number }, navOptions: CoreSiteNavigationOptions = {}): Promise<void> {
    await CoreNavigator.navigateToSitePath(`course/${course.id}`, { ...navOptions, params: { ...navOptions.params, course } });
  }
}

export const CoreCourse = makeSingletonProxy(CoreCourseProvider);
