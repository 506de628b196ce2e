import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModChoiceIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModChoiceIndexComponent],
  exports: [AddonModChoiceIndexComponent],
})
export class AddonModChoiceComponentsModule {}

// The app imports the component from here and not from its own file. So this module is loaded with it, and its template
// knows the elements that it uses.
export { AddonModChoiceIndexComponent };
