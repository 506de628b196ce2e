import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseActivityFrameComponent } from './activity-frame/activity-frame';
import { CoreCourseComponentsModule } from './components.module';

/** All that the module of an activity has to import for its components and pages. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule],
  declarations: [CoreCourseActivityFrameComponent],
  exports: [CoreSharedModule, CoreCourseComponentsModule, CoreCourseActivityFrameComponent],
})
export class CoreCourseActivityComponentsModule {}
