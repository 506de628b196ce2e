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

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModScormIndexComponent };
