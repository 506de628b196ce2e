/*
 * Maps a course id and a course module id in the path to the page of a URL activity. The dynamic
 * import in url.module.ts loads it when the route is first needed.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModUrlComponentsModule } from './components/components.module';
import { AddonModUrlIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: ':courseId/:cmId', component: AddonModUrlIndexPage }]),
    CoreCourseActivityComponentsModule,
    AddonModUrlComponentsModule,
  ],
  declarations: [AddonModUrlIndexPage],
})
export class AddonModUrlLazyModule {}
