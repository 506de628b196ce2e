import { InjectionToken } from '@angular/core';

/** The page with the contents of a course, as the components inside it know it. */
export interface CoreCourseContentsHost {
  /** Reads everything again. */
  doRefresh(): Promise<void>;
}

/** Who gets this stands among the contents of a course, not on a page of its own. */
export const CORE_COURSE_CONTENTS_HOST = new InjectionToken<CoreCourseContentsHost>('CORE_COURSE_CONTENTS_HOST');
