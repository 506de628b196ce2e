import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModPageIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModPageIndexComponent],
  exports: [AddonModPageIndexComponent],
})
export class AddonModPageComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModPageIndexComponent };
