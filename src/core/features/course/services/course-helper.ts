import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourse } from './course';

/** What pages need to do with courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseHelperProvider {
  /** Opens a course of which only the id is known. */
  async getAndOpenCourse(courseId: number, params?: Record<string, unknown>, siteId?: string): Promise<void> {
    await CoreCourse.openCourse({ id: courseId }, { params, siteId });
  }
}

export const CoreCourseHelper = makeSingletonProxy(CoreCourseHelperProvider);
