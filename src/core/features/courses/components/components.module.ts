/*
 * Bundles the course components into one Angular module, so that importing it makes their tags
 * usable.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCoursesCourseListItemComponent } from './course-list-item/course-list-item';
import { CoreCoursesCourseOptionsMenuComponent } from './course-options-menu/course-options-menu';
import { CoreCoursesCourseProgressComponent } from './course-progress/course-progress';

/**
 * Used for declarations and exports alike, so a component added here is also available to
 * importing modules.
 */
const COMPONENTS = [
  CoreCoursesCourseListItemComponent,
  CoreCoursesCourseOptionsMenuComponent,
  CoreCoursesCourseProgressComponent,
];

/** The cards of courses. */
@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class CoreCoursesComponentsModule {}
