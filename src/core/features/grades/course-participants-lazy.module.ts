/*
 * Routes the participants list and, on tablets, the grades of the chosen participant as a child
 * page inside it.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreUserParticipantsPage } from '@/core/features/user/pages/participants/participants';
import { CoreUserParticipantsPageModule } from '@/core/features/user/pages/participants/participants.module';
import { CoreScreen } from '@/core/services/screen';
import { CoreGradesCoursePage } from './pages/course/course';
import { CoreGradesCoursePageModule } from './pages/course/course.module';

/**
 * The data tells `createSwipeManager` that a swipe leads to the next participant, not to the next
 * course.
 */
const participant: Routes = [
  { path: ':userId', component: CoreGradesCoursePage, data: { swipeManagerSource: 'participants' } },
];
/**
 * The child exists only on tablets. On mobile screens, `CoreGradesModule` has a sibling route for
 * the same page instead.
 */
const routes: Routes = [
  {
    path: '',
    component: CoreUserParticipantsPage,
    children: conditionalRoutes(participant, () => CoreScreen.isTablet),
  },
];

/** The grades of everybody in a course. Tablets show them beside the list of participants. */
@NgModule({ imports: [CoreUserParticipantsPageModule, CoreGradesCoursePageModule, RouterModule.forChild(routes)] })
export class CoreGradesCourseParticipantsLazyModule {}
