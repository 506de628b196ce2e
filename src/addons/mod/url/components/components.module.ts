import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModUrlIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModUrlIndexComponent],
  exports: [AddonModUrlIndexComponent],
})
export class AddonModUrlComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModUrlIndexComponent };
