import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreGradesCoursePage } from './course';

/** The page with a user's grades in a course. It is a module of its own, as it is used in several places. */
@NgModule({ imports: [CoreSharedModule], declarations: [CoreGradesCoursePage], exports: [CoreGradesCoursePage] })
export class CoreGradesCoursePageModule {}
