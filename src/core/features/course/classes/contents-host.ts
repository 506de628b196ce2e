import { InjectionToken } from '@angular/core';

/** What components can use of the course page that they are on. */
export interface CoreCourseContentsHost {
  /** Reads everything again. */
  doRefresh(): Promise<void>;
}

/** Only available to components on the page of a course. On the activity's own page, this can't be injected. */
export const CORE_COURSE_CONTENTS_HOST = new InjectionToken<CoreCourseContentsHost>('CORE_COURSE_CONTENTS_HOST');
