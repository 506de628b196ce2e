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

// The app takes the component from here, so that its template knows its elements.
export { AddonModBookIndexComponent };
