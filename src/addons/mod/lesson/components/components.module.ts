import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModLessonIndexComponent } from './index/index';
import { AddonModLessonMenuModalPage } from './menu-modal/menu-modal';
import { AddonModLessonReportsComponent } from './reports/reports';

const COMPONENTS = [AddonModLessonIndexComponent, AddonModLessonMenuModalPage, AddonModLessonReportsComponent];

@NgModule({
  imports: [CoreCourseActivityComponentsModule],
  declarations: COMPONENTS,
  exports: COMPONENTS,
})
export class AddonModLessonComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModLessonIndexComponent };
