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

// The app takes the component from here, so that its template knows its elements.
export { AddonModImscpIndexComponent };
