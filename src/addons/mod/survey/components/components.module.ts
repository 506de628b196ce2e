import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModSurveyIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModSurveyIndexComponent],
  exports: [AddonModSurveyIndexComponent],
})
export class AddonModSurveyComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModSurveyIndexComponent };
