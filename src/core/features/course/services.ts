import type { Type } from '@angular/core';
import { CoreCourseProvider } from './services/course';
import { CoreCourseFormatDelegateService } from './services/course-format-delegate';
import { CoreCourseHelperProvider } from './services/course-helper';
import { CoreCourseLogHelperProvider } from './services/course-log-helper';
import { CoreCourseModuleDelegateService } from './services/course-module-delegate';
import { CoreCourseModulePrefetchDelegateService } from './services/course-module-prefetch-delegate';
import { CoreCourseOfflineProvider } from './services/course-offline';
import { CoreCourseOptionsDelegateService } from './services/course-options-delegate';
import { CoreCourseSyncProvider } from './services/course-sync';

/** What the scripts of site plugins can use of this feature. */
export const CORE_COURSE_SERVICES: Type<unknown>[] = [
  CoreCourseProvider,
  CoreCourseHelperProvider,
  CoreCourseLogHelperProvider,
  CoreCourseFormatDelegateService,
  CoreCourseModuleDelegateService,
  CoreCourseModulePrefetchDelegateService,
  CoreCourseOptionsDelegateService,
  CoreCourseOfflineProvider,
  CoreCourseSyncProvider,
];
