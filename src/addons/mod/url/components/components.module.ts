import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModUrlIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModUrlIndexComponent],
  exports: [AddonModUrlIndexComponent],
})
export class AddonModUrlComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModUrlIndexComponent };
