/*
 * Routes the screens of one folder activity. Both paths lead to the same page component, so the
 * page itself tells the activity's own folder from one inside of it, by the parameters it is
 * opened with.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModFolderComponentsModule } from './components/components.module';
import { AddonModFolderIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: ':courseId/:cmId', component: AddonModFolderIndexPage },
      { path: ':courseId/:cmId/:hash', component: AddonModFolderIndexPage }, // a folder inside of the activity's folder
    ]),
    CoreCourseActivityComponentsModule,
    AddonModFolderComponentsModule,
  ],
  declarations: [AddonModFolderIndexPage],
})
export class AddonModFolderLazyModule {}
