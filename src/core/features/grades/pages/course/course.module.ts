import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreGradesCoursePage } from './course';

/** The page with somebody's grades in a course, for all places that it opens in. */
@NgModule({ imports: [CoreSharedModule], declarations: [CoreGradesCoursePage], exports: [CoreGradesCoursePage] })
export class CoreGradesCoursePageModule {}
