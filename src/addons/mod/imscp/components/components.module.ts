import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModImscpIndexComponent } from './index/index';
import { AddonModImscpItemsComponent } from './items/items';
import { AddonModImscpTocComponent } from './toc/toc';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModImscpIndexComponent, AddonModImscpItemsComponent, AddonModImscpTocComponent],
  exports: [AddonModImscpIndexComponent, AddonModImscpTocComponent],
})
export class AddonModImscpComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModImscpIndexComponent };
