import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModBBBIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModBBBIndexComponent],
  exports: [AddonModBBBIndexComponent],
})
export class AddonModBBBComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModBBBIndexComponent };
