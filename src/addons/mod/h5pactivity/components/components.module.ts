import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreH5PComponentsModule } from '@/core/features/h5p/components/components.module';
import { AddonModH5PActivityIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule, CoreH5PComponentsModule],
  declarations: [AddonModH5PActivityIndexComponent],
  exports: [AddonModH5PActivityIndexComponent],
})
export class AddonModH5PActivityComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModH5PActivityIndexComponent };
