import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModFolderIndexComponent } from './index/index';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModFolderIndexComponent],
  exports: [AddonModFolderIndexComponent],
})
export class AddonModFolderComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModFolderIndexComponent };
