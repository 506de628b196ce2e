import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModDataComponentsCompileModule } from './components-compile.module';
import { AddonModDataIndexComponent } from './index/index';
import { AddonModDataSearchComponent } from './search/search';

@NgModule({
  imports: [CoreCourseActivityComponentsModule, AddonModDataComponentsCompileModule],
  declarations: [AddonModDataIndexComponent, AddonModDataSearchComponent],
  exports: [AddonModDataIndexComponent],
})
export class AddonModDataComponentsModule {}

// The app must import the component from here. Otherwise, the components in its template would not be found.
export { AddonModDataIndexComponent };
