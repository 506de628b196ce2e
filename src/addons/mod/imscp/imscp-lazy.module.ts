/*
 * Holds the two screens of content packages and loads the components they use. The paths continue
 * the one under which imscp.module.ts loads this module, so the start page is at mod_imscp/5/12
 * and the reader at mod_imscp/5/12/view.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModImscpComponentsModule } from './components/components.module';
import { AddonModImscpIndexPage } from './pages/index/index';
import { AddonModImscpViewPage } from './pages/view/view';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: ':courseId/:cmId', component: AddonModImscpIndexPage },
      { path: ':courseId/:cmId/view', component: AddonModImscpViewPage },
    ]),
    CoreCourseActivityComponentsModule,
    AddonModImscpComponentsModule,
  ],
  declarations: [AddonModImscpIndexPage, AddonModImscpViewPage],
})
export class AddonModImscpLazyModule {}
