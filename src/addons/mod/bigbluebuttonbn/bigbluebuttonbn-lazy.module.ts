/*
 * Gives the route `:courseId/:cmId` to the page that it declares, and imports the component
 * modules beside it. The feature's main module loads it with a dynamic import when the route is
 * needed.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModBBBComponentsModule } from './components/components.module';
import { AddonModBBBIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: ':courseId/:cmId', component: AddonModBBBIndexPage }]),
    CoreCourseActivityComponentsModule,
    AddonModBBBComponentsModule,
  ],
  declarations: [AddonModBBBIndexPage],
})
export class AddonModBBBLazyModule {}
