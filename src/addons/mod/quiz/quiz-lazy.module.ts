/*
 * Ties the four quiz pages to their paths, together with the components and the directive declared
 * beside them. quiz.module.ts imports this module on demand, so the paths here continue the one it
 * sets there.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { AddonModQuizAttemptSummaryComponent } from './components/attempt-summary/attempt-summary';
import { AddonModQuizComponentsModule } from './components/components.module';
import { AddonModQuizQuestionCardComponent } from './components/question-card/question-card';
import { AddonModQuizTogetherDirective } from './directives/together';
import { AddonModQuizAttemptPage } from './pages/attempt/attempt';
import { AddonModQuizIndexPage } from './pages/index/index';
import { AddonModQuizPlayerPage } from './pages/player/player';
import { AddonModQuizReviewPage } from './pages/review/review';

/**
 * The short first path doesn't swallow the longer ones: for 5/12/player it leaves "player" over,
 * has no children to take it, and the router tries the next route. The guard is on the player
 * alone, where answers are typed.
 */
const routes: Routes = [
  { path: ':courseId/:cmId', component: AddonModQuizIndexPage },
  { path: ':courseId/:cmId/player', component: AddonModQuizPlayerPage, canDeactivate: [CanLeaveGuard] },
  { path: ':courseId/:cmId/attempt/:attemptId', component: AddonModQuizAttemptPage },
  { path: ':courseId/:cmId/review/:attemptId', component: AddonModQuizReviewPage },
];

/**
 * Nothing is exported, so what is declared here can't be used in templates of other modules.
 */
@NgModule({
  imports: [
    RouterModule.forChild(routes),
    CoreCourseActivityComponentsModule,
    CoreQuestionComponentsModule,
    AddonModQuizComponentsModule,
  ],
  declarations: [
    AddonModQuizIndexPage,
    AddonModQuizPlayerPage,
    AddonModQuizAttemptPage,
    AddonModQuizReviewPage,
    AddonModQuizQuestionCardComponent,
    AddonModQuizAttemptSummaryComponent,
    AddonModQuizTogetherDirective,
  ],
})
export class AddonModQuizLazyModule {}
