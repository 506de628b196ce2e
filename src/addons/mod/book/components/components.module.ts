import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModBookChaptersComponent } from './chapters/chapters';
import { AddonModBookIndexComponent } from './index/index';
import { AddonModBookTocComponent } from './toc/toc';

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: [AddonModBookChaptersComponent, AddonModBookIndexComponent, AddonModBookTocComponent],
  exports: [AddonModBookIndexComponent, AddonModBookTocComponent],
})
export class AddonModBookComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModBookIndexComponent };
