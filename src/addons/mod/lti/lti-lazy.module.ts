/*
 * Routes a course id and a course module id to the screen of an external tool. The components
 * module is imported so that the page can use the tool's element.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModLtiComponentsModule } from './components/components.module';
import { AddonModLtiIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: ':courseId/:cmId', component: AddonModLtiIndexPage }]),
    CoreCourseActivityComponentsModule,
    AddonModLtiComponentsModule,
  ],
  declarations: [AddonModLtiIndexPage],
})
export class AddonModLtiLazyModule {}
