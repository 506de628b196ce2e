import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModFeedbackIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModFeedbackIndexComponent],
  exports: [AddonModFeedbackIndexComponent],
})
export class AddonModFeedbackComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModFeedbackIndexComponent };
