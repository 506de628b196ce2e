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

// The app takes the component from here, so that its template knows its elements.
export { AddonModWikiIndexComponent };
