import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreTagComponentsModule } from '@/core/features/tag/components/components.module';
import { AddonModWikiIndexComponent } from './index/index';
import { AddonModWikiMapModalComponent } from './map/map';
import { AddonModWikiSubwikiPickerComponent } from './subwiki-picker/subwiki-picker';

@NgModule({
  imports: [CoreCourseActivityComponentsModule, CoreTagComponentsModule],
  declarations: [AddonModWikiIndexComponent, AddonModWikiMapModalComponent, AddonModWikiSubwikiPickerComponent],
  exports: [AddonModWikiIndexComponent, AddonModWikiMapModalComponent, AddonModWikiSubwikiPickerComponent],
})
export class AddonModWikiComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModWikiIndexComponent };
