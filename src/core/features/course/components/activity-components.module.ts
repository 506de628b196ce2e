import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseActivityFrameComponent } from './activity-frame/activity-frame';
import { CoreCourseComponentsModule } from './components.module';

/** Modules of activities import this. It has everything that their components and pages need. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule],
  declarations: [CoreCourseActivityFrameComponent],
  exports: [CoreSharedModule, CoreCourseComponentsModule, CoreCourseActivityFrameComponent],
})
export class CoreCourseActivityComponentsModule {}
