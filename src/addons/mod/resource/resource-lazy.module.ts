/*
 * Declares the page for one file resource and the child route that opens it from a course id and a
 * course module id; the route in `resource.module.ts` imports this module on demand.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModResourceComponentsModule } from './components/components.module';
import { AddonModResourceIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: ':courseId/:cmId', component: AddonModResourceIndexPage }]),
    CoreCourseActivityComponentsModule,
    AddonModResourceComponentsModule,
  ],
  declarations: [AddonModResourceIndexPage],
})
export class AddonModResourceLazyModule {}
