import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { AddonModGlossaryIndexComponent } from './index/index';
import { AddonModGlossaryModePickerPopoverComponent } from './mode-picker/mode-picker';

@NgModule({
  imports: [CoreCourseActivityComponentsModule, CoreSearchComponentsModule],
  declarations: [AddonModGlossaryIndexComponent, AddonModGlossaryModePickerPopoverComponent],
  exports: [AddonModGlossaryIndexComponent, AddonModGlossaryModePickerPopoverComponent],
})
export class AddonModGlossaryComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModGlossaryIndexComponent };
