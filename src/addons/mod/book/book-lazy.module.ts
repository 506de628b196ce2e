/*
 * Routes the two book screens by course id and course module id: the bare path opens the index
 * page, and the same path followed by `contents` opens the chapters. The imported modules make
 * their exported components available to the templates of both pages.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreTagComponentsModule } from '@/core/features/tag/components/components.module';
import { AddonModBookComponentsModule } from './components/components.module';
import { AddonModBookContentsPage } from './pages/contents/contents';
import { AddonModBookIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: ':courseId/:cmId', component: AddonModBookIndexPage },
      { path: ':courseId/:cmId/contents', component: AddonModBookContentsPage },
    ]),
    CoreCourseActivityComponentsModule,
    AddonModBookComponentsModule,
    CoreTagComponentsModule,
  ],
  declarations: [AddonModBookIndexPage, AddonModBookContentsPage],
})
export class AddonModBookLazyModule {}
