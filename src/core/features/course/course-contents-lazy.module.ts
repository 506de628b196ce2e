/*
 * Builds the routes below the contents tab from what features have registered. Registered children
 * become child routes of the contents page, while siblings stand next to it at the same level.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseComponentsModule } from './components/components.module';
import { resolveContentsRoutes } from './course-routing.module';
import { CoreCourseContentsPage } from './pages/contents/contents';

/** The tab with the contents of a course. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule, RouterModule],
  declarations: [CoreCourseContentsPage],
  providers: [
    buildRoutes(() => {
      // Read inside the callback, because the registry can only be resolved while Angular is
      // injecting.
      const { children, siblings } = resolveContentsRoutes();
      return [{ path: '', component: CoreCourseContentsPage, children }, ...siblings];
    }),
  ],
})
export class CoreCourseContentsLazyModule {}
