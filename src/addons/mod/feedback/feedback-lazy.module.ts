/*
 * Holds the pages of the feedback activity and the routes to them, loaded when someone first opens
 * a path under mod_feedback. The paths start with the course and the course module, and the list
 * of attempts is laid out differently on phones and tablets.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreScreen } from '@/core/services/screen';
import { AddonModFeedbackComponentsModule } from './components/components.module';
import { AddonModFeedbackAttemptPage } from './pages/attempt/attempt';
import { AddonModFeedbackAttemptsPage } from './pages/attempts/attempts';
import { AddonModFeedbackFormPage } from './pages/form/form';
import { AddonModFeedbackIndexPage } from './pages/index/index';
import { AddonModFeedbackNonRespondentsPage } from './pages/nonrespondents/nonrespondents';

const ACTIVITY_PATH = ':courseId/:cmId';
const ATTEMPTS_PATH = `${ACTIVITY_PATH}/attempts`;

/**
 * The short path in front doesn't catch the longer ones: Angular tries the next route when
 * segments are left over and a route has no children. The form alone has a guard on leaving, as it
 * holds input that could be lost. On a phone an attempt takes the place of the list; on a tablet
 * it is a child route, so the list stays beside it.
 */
const routes = (): Routes => [
  { path: ACTIVITY_PATH, component: AddonModFeedbackIndexPage },
  { path: `${ACTIVITY_PATH}/form`, component: AddonModFeedbackFormPage, canDeactivate: [CanLeaveGuard] },
  { path: `${ACTIVITY_PATH}/nonrespondents`, component: AddonModFeedbackNonRespondentsPage },
  ...conditionalRoutes(
    [
      { path: ATTEMPTS_PATH, component: AddonModFeedbackAttemptsPage },
      { path: `${ATTEMPTS_PATH}/:attemptId`, component: AddonModFeedbackAttemptPage },
    ],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [
      {
        path: ATTEMPTS_PATH,
        component: AddonModFeedbackAttemptsPage,
        children: [{ path: ':attemptId', component: AddonModFeedbackAttemptPage }],
      },
    ],
    () => CoreScreen.isTablet,
  ),
];

@NgModule({
  imports: [RouterModule, CoreCourseActivityComponentsModule, AddonModFeedbackComponentsModule],
  providers: [buildRoutes(routes)],
  declarations: [
    AddonModFeedbackAttemptPage,
    AddonModFeedbackAttemptsPage,
    AddonModFeedbackFormPage,
    AddonModFeedbackIndexPage,
    AddonModFeedbackNonRespondentsPage,
  ],
})
export class AddonModFeedbackLazyModule {}
