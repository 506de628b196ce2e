import type { Type } from '@angular/core';
import { CoreCoursesProvider } from './services/courses';
import { CoreCoursesHelperProvider } from './services/courses-helper';
import { CoreCoursesDashboardProvider } from './services/dashboard';

/** What the scripts of site plugins can use of this feature. */
export const CORE_COURSES_SERVICES: Type<unknown>[] = [
  CoreCoursesProvider,
  CoreCoursesDashboardProvider,
  CoreCoursesHelperProvider,
];
