/*
 * Maps the addresses of the activity's pages to their components and declares what those pages
 * show. The main module imports it when its own route is opened, so the paths here continue that
 * route: course and course module come first, then the kind of report and whose it is.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { AddonModH5PActivityComponentsModule } from './components/components.module';
import {
  AddonModH5PActivityAttemptResultsComponent,
  AddonModH5PActivityAttemptResultsPage,
} from './pages/attempt-results/attempt-results';
import { AddonModH5PActivityIndexPage } from './pages/index/index';
import {
  AddonModH5PActivityUserAttemptsComponent,
  AddonModH5PActivityUserAttemptsPage,
} from './pages/user-attempts/user-attempts';
import {
  AddonModH5PActivityUsersAttemptsComponent,
  AddonModH5PActivityUsersAttemptsPage,
} from './pages/users-attempts/users-attempts';

/**
 * The index component puts the `userattempts` and `users` paths together by hand, so they must
 * change in both places. The first path also fits the start of the longer ones, but has no child
 * routes for the rest, so the router goes on to the next.
 */
@NgModule({
  imports: [
    RouterModule.forChild([
      { path: ':courseId/:cmId', component: AddonModH5PActivityIndexPage, canDeactivate: [CanLeaveGuard] },
      { path: ':courseId/:cmId/userattempts/:userId', component: AddonModH5PActivityUserAttemptsPage },
      { path: ':courseId/:cmId/attemptresults/:attemptId', component: AddonModH5PActivityAttemptResultsPage },
      { path: ':courseId/:cmId/users', component: AddonModH5PActivityUsersAttemptsPage },
    ]),
    CoreCourseActivityComponentsModule,
    AddonModH5PActivityComponentsModule,
  ],
  declarations: [
    AddonModH5PActivityAttemptResultsComponent,
    AddonModH5PActivityAttemptResultsPage,
    AddonModH5PActivityIndexPage,
    AddonModH5PActivityUserAttemptsComponent,
    AddonModH5PActivityUserAttemptsPage,
    AddonModH5PActivityUsersAttemptsComponent,
    AddonModH5PActivityUsersAttemptsPage,
  ],
})
export class AddonModH5PActivityLazyModule {}
