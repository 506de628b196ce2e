import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModLtiIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModLtiIndexComponent],
  exports: [AddonModLtiIndexComponent],
})
export class AddonModLtiComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModLtiIndexComponent };
