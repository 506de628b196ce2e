import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModResourceIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModResourceIndexComponent],
  exports: [AddonModResourceIndexComponent],
})
export class AddonModResourceComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModResourceIndexComponent };
