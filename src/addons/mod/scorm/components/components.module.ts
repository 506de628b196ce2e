import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModScormIndexComponent } from './index/index';
import { AddonModScormItemsComponent } from './items/items';
import { AddonModScormTocComponent } from './toc/toc';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModScormIndexComponent, AddonModScormItemsComponent, AddonModScormTocComponent],
  exports: [AddonModScormIndexComponent, AddonModScormTocComponent],
})
export class AddonModScormComponentsModule {}

// The app takes the component from here, so that its template knows its elements.
export { AddonModScormIndexComponent };
