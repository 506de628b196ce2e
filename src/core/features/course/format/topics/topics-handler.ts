import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreCourseFormatHandler } from '../../services/course-format-delegate';

/** The format of courses with a section for each topic. They look like any other course. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatTopicsHandlerService implements CoreCourseFormatHandler {
  name = 'CoreCourseFormatTopics';
  format = 'topics';

  async isEnabled(): Promise<boolean> {
    return true;
  }
}

export const CoreCourseFormatTopicsHandler = makeSingletonProxy(CoreCourseFormatTopicsHandlerService);
