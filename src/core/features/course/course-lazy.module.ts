import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseComponentsModule } from './components/components.module';
import { COURSE_INDEX_PATH, resolveIndexRoutes } from './course-routing.module';
import { CoreCourseIndexPage } from './pages/course-index/course-index';

/** The pages of courses. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule, RouterModule],
  declarations: [CoreCourseIndexPage],
  providers: [buildRoutes(() => {
    const { children, siblings } = resolveIndexRoutes();
    return [
      {
        path: COURSE_INDEX_PATH,
        children: [{ path: '', component: CoreCourseIndexPage, data: { isCourseIndex: true }, children }, ...siblings],
      },
    ];
  })],
})
export class CoreCourseLazyModule {}
