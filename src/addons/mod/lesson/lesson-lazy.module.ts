/*
 * Holds the lesson's three pages, with the two components declared beside them, behind child
 * routes that Angular matches once the path of the feature itself has been consumed.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { AddonModLessonComponentsModule } from './components/components.module';
import { AddonModLessonQuestionComponent } from './components/question/question';
import { AddonModLessonSummaryComponent } from './components/summary/summary';
import { AddonModLessonIndexPage } from './pages/index/index';
import { AddonModLessonPlayerPage } from './pages/player/player';
import { AddonModLessonUserRetakePage } from './pages/user-retake/user-retake';

/**
 * The remainder 5/12/user-retake/7 gives courseId 5, cmId 12 and userId 7, as strings. The short
 * first path doesn't catch it, as Angular passes over a childless route that leaves segments
 * unmatched. Only the player asks CanLeaveGuard before it is left.
 */
const routes: Routes = [
  { path: ':courseId/:cmId', component: AddonModLessonIndexPage },
  { path: ':courseId/:cmId/player', component: AddonModLessonPlayerPage, canDeactivate: [CanLeaveGuard] },
  { path: ':courseId/:cmId/user-retake/:userId', component: AddonModLessonUserRetakePage },
];

/**
 * Angular lets a component that isn't standalone be declared in one module only, so the question
 * and the summary can't also be declared in AddonModLessonComponentsModule.
 */
@NgModule({
  imports: [
    RouterModule.forChild(routes),
    CoreCourseActivityComponentsModule,
    CoreEditorComponentsModule,
    AddonModLessonComponentsModule,
  ],
  declarations: [
    AddonModLessonIndexPage,
    AddonModLessonPlayerPage,
    AddonModLessonUserRetakePage,
    AddonModLessonQuestionComponent,
    AddonModLessonSummaryComponent,
  ],
})
export class AddonModLessonLazyModule {}
