/*
 * Declares the pages of a course and builds their routes when this module is loaded. Tabs
 * registered by features become children of the index page, and their siblings share its course id
 * without being inside it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseComponentsModule } from './components/components.module';
import { COURSE_INDEX_PATH, resolveIndexRoutes } from './course-routing.module';
import { CoreCourseIndexPage } from './pages/course-index/course-index';
import { CoreCourseListModTypePage } from './pages/list-mod-type/list-mod-type';
import { CoreCourseModulePreviewPage } from './pages/module-preview/module-preview';
import { CoreCourseHelper } from './services/course-helper';

/** The pages of courses. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule, RouterModule],
  declarations: [CoreCourseIndexPage, CoreCourseListModTypePage, CoreCourseModulePreviewPage],
  providers: [
    buildRoutes(() => {
      const { children, siblings } = resolveIndexRoutes();
      // Order matters. For "5/summary", the router first tries the children of ":courseId" and
      // goes on to the later entries only if none of them matches "summary", so a tab registered
      // under that path would win.
      return [
        {
          path: COURSE_INDEX_PATH,
          children: [
            { path: '', component: CoreCourseIndexPage, data: { isCourseIndex: true }, children },
            ...siblings,
          ],
        },
        { path: `${COURSE_INDEX_PATH}/:cmId/module-preview`, component: CoreCourseModulePreviewPage },
        { path: `${COURSE_INDEX_PATH}/list-mod-type`, component: CoreCourseListModTypePage },
        { path: `${COURSE_INDEX_PATH}/summary`, loadChildren: () => CoreCourseHelper.getCourseSummaryRouteModule() },
      ];
    }),
  ],
})
export class CoreCourseLazyModule {}
