/*
 * Maps the addresses of the feature to its two pages, the activity's page and the player, and
 * declares both with the components that they need; the module exists apart from `scorm.module.ts`
 * so that it can be loaded on demand.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModScormComponentsModule } from './components/components.module';
import { AddonModScormIndexPage } from './pages/index/index';
import { AddonModScormPlayerPage } from './pages/player/player';

/**
 * A third segment gets past the first route, though that comes first: it has no children to take
 * the segment, so the router goes on to the next route.
 */
@NgModule({
  imports: [
    RouterModule.forChild([
      { path: ':courseId/:cmId', component: AddonModScormIndexPage },
      { path: ':courseId/:cmId/player', component: AddonModScormPlayerPage },
    ]),
    CoreCourseActivityComponentsModule,
    AddonModScormComponentsModule,
  ],
  declarations: [AddonModScormIndexPage, AddonModScormPlayerPage],
})
export class AddonModScormLazyModule {}
