import { Injectable } from '@angular/core';
import { CoreCourse } from '@/core/features/course/services/course';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreBlockRecord } from '../types';
import { CoreBlockDelegate } from './block-delegate';

/** The blocks of courses. */
@Injectable({ providedIn: 'root' })
export class CoreBlockHelperProvider {
  canGetCourseBlocks(): boolean {
    return CoreCourse.canGetCourseBlocks() && !CoreBlockDelegate.areBlocksDisabledInCourses();
  }

  /** All blocks of a course, if at least one of them can be shown. */
  async getCourseBlocks(courseId: number): Promise<CoreBlockRecord[]> {
    if (!this.canGetCourseBlocks()) return [];

    const blocks = await CoreCourse.getCourseBlocks(courseId);
    await CoreBlockDelegate.whenHandlersUpdated();
    return CoreBlockDelegate.hasSupportedBlock(blocks) ? blocks : [];
  }

  async hasCourseBlocks(courseId: number): Promise<boolean> {
    try {
      return (await this.getCourseBlocks(courseId)).length > 0;
    } catch {
      // if the blocks can't be read, the course is shown without them
      return false;
    }
  }
}

export const CoreBlockHelper = makeSingletonProxy(CoreBlockHelperProvider);
