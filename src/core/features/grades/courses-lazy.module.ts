/*
 * Offers two sets of routes for the same pages and lets the current screen size choose between
 * them.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreGradesCoursePage } from './pages/course/course';
import { CoreGradesCoursePageModule } from './pages/course/course.module';
import { CoreGradesCoursesPage } from './pages/courses/courses';

const coursePage: Routes = [{ path: ':courseId', component: CoreGradesCoursePage }];
/**
 * On mobile screens the list and the course page are separate routes, and the full match keeps the
 * list to the bare address, so "5" goes to the course page. On tablets the list stays and the id
 * is matched by its child route.
 */
const routes: Routes = [
  ...conditionalRoutes(
    [{ path: '', pathMatch: 'full', component: CoreGradesCoursesPage }, ...coursePage],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [{ path: '', component: CoreGradesCoursesPage, children: coursePage }],
    () => CoreScreen.isTablet,
  ),
];

/** The user's grades in all courses. Tablets show those of one course beside the list. */
@NgModule({
  imports: [CoreSharedModule, CoreGradesCoursePageModule, RouterModule.forChild(routes)],
  declarations: [CoreGradesCoursesPage],
})
export class CoreGradesCoursesLazyModule {}
