/*
 * Puts the screen of a page activity behind a route made of the course id and the course module
 * id, such as `90/9361`, together with the components its template needs.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModPageComponentsModule } from './components/components.module';
import { AddonModPageIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: ':courseId/:cmId', component: AddonModPageIndexPage }]),
    CoreCourseActivityComponentsModule,
    AddonModPageComponentsModule,
  ],
  declarations: [AddonModPageIndexPage],
})
export class AddonModPageLazyModule {}
