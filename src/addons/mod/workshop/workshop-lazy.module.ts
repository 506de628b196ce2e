/*
 * Sets up the routes of the workshop pages and declares those pages, together with the component
 * modules their templates draw on. The paths grow from the course and its module to a submission
 * and then to one of its assessments, so a page finds its ids in the address.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { AddonModWorkshopComponentsModule } from './components/components.module';
import { AddonModWorkshopAssessmentPage } from './pages/assessment/assessment';
import { AddonModWorkshopEditSubmissionPage } from './pages/edit-submission/edit-submission';
import { AddonModWorkshopIndexPage } from './pages/index/index';
import { AddonModWorkshopSubmissionPage } from './pages/submission/submission';

/**
 * Shared by the three routes that lead to a submission or deeper; the index page is left without
 * asking.
 */
const canDeactivate = [CanLeaveGuard];

/**
 * Order matters for the last two, which both have four segments, as the router takes the first
 * match. The other way round, 90/9161/5/edit would open the assessment page with "edit" as the
 * assessment id.
 */
const routes: Routes = [
  { path: ':courseId/:cmId', component: AddonModWorkshopIndexPage },
  { path: ':courseId/:cmId/:submissionId', component: AddonModWorkshopSubmissionPage, canDeactivate },
  { path: ':courseId/:cmId/:submissionId/edit', component: AddonModWorkshopEditSubmissionPage, canDeactivate },
  { path: ':courseId/:cmId/:submissionId/:assessmentId', component: AddonModWorkshopAssessmentPage, canDeactivate },
];

@NgModule({
  imports: [
    RouterModule.forChild(routes),
    CoreCourseActivityComponentsModule,
    CoreEditorComponentsModule,
    AddonModWorkshopComponentsModule,
  ],
  declarations: [
    AddonModWorkshopIndexPage,
    AddonModWorkshopSubmissionPage,
    AddonModWorkshopEditSubmissionPage,
    AddonModWorkshopAssessmentPage,
  ],
})
export class AddonModWorkshopLazyModule {}
