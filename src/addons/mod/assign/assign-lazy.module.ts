/*
 * Routes for an assignment's pages, pulled in by the dynamic import in `assign.module.ts`. On a
 * mobile screen the list of submissions and the review of one are sibling routes; on a tablet the
 * review is a child of the list. Both layouts answer to the same addresses, such as
 * `3/12/submission/45`, so links needn't know the screen size.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreScreen } from '@/core/services/screen';
import { AddonModAssignComponentsModule } from './components/components.module';
import { AddonModAssignEditPage } from './pages/edit/edit';
import { AddonModAssignIndexPage } from './pages/index/index';
import { AddonModAssignSubmissionListPage } from './pages/submission-list/submission-list';
import { AddonModAssignSubmissionReviewPage } from './pages/submission-review/submission-review';

const LIST_PATH = ':courseId/:cmId/submission';

/**
 * The caller picks the path to suit the nesting: in full beside the list, but only `:submitId`
 * below it, as the router matches a child against what its parent leaves over.
 */
const review = (path: string): Routes[number] => ({
  path,
  component: AddonModAssignSubmissionReviewPage,
  canDeactivate: [CanLeaveGuard],
});

const routes = (): Routes => [
  { path: ':courseId/:cmId', component: AddonModAssignIndexPage },
  { path: ':courseId/:cmId/edit', component: AddonModAssignEditPage, canDeactivate: [CanLeaveGuard] },
  ...conditionalRoutes(
    [{ path: LIST_PATH, component: AddonModAssignSubmissionListPage }, review(`${LIST_PATH}/:submitId`)],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [{ path: LIST_PATH, component: AddonModAssignSubmissionListPage, children: [review(':submitId')] }],
    () => CoreScreen.isTablet,
  ),
];

@NgModule({
  imports: [RouterModule, CoreCourseActivityComponentsModule, AddonModAssignComponentsModule],
  providers: [buildRoutes(routes)],
  declarations: [
    AddonModAssignIndexPage,
    AddonModAssignEditPage,
    AddonModAssignSubmissionListPage,
    AddonModAssignSubmissionReviewPage,
  ],
})
export class AddonModAssignLazyModule {}
