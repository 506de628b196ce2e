import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreScreen } from '@/core/services/screen';
import { CoreUserParticipantsPage } from './pages/participants/participants';
import { CoreUserParticipantsPageModule } from './pages/participants/participants.module';
import { PARTICIPANT_ROUTE } from './participant-route';

/** The people of a course, in a tab of its own. Tablets show the profiles beside them. */
@NgModule({
  imports: [CoreUserParticipantsPageModule, RouterModule],
  providers: [buildRoutes(() => [{
    path: '',
    component: CoreUserParticipantsPage,
    children: conditionalRoutes([{ path: ':userId', ...PARTICIPANT_ROUTE }], () => CoreScreen.isTablet),
  }])],
})
export class CoreUserCourseLazyModule {}
