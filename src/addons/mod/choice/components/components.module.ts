import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModChoiceIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModChoiceIndexComponent],
  exports: [AddonModChoiceIndexComponent],
})
export class AddonModChoiceComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModChoiceIndexComponent };
