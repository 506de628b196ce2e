/*
 * Maps the empty path to the course grades page, so the route that loads this module determines
 * the address and any parameters.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreGradesCoursePage } from './pages/course/course';
import { CoreGradesCoursePageModule } from './pages/course/course.module';

const routes: Routes = [{ path: '', component: CoreGradesCoursePage }];

/** The grades of somebody in a course. */
@NgModule({ imports: [CoreGradesCoursePageModule, RouterModule.forChild(routes)] })
export class CoreGradesCourseLazyModule {}
