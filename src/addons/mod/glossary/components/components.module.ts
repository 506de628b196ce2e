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

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModGlossaryIndexComponent };
