import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModSurveyIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModSurveyIndexComponent],
  exports: [AddonModSurveyIndexComponent],
})
export class AddonModSurveyComponentsModule {}

// The app imports the component from here and not from its own file. So this module is loaded with it, and its template
// knows the elements that it uses.
export { AddonModSurveyIndexComponent };
