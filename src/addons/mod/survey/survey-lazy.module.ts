/*
 * Binds a path made of a course id and a course module id to the survey's page, and brings in the
 * components which that page needs. The feature's main module imports it on demand.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModSurveyComponentsModule } from './components/components.module';
import { AddonModSurveyIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: ':courseId/:cmId', component: AddonModSurveyIndexPage }]),
    CoreCourseActivityComponentsModule,
    AddonModSurveyComponentsModule,
  ],
  declarations: [AddonModSurveyIndexPage],
})
export class AddonModSurveyLazyModule {}
