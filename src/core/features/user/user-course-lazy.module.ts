import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreScreen } from '@/core/services/screen';
import { CoreUserParticipantsPage } from './pages/participants/participants';
import { CoreUserParticipantsPageModule } from './pages/participants/participants.module';
import { PARTICIPANT_ROUTE } from './participant-route';

/** The tab with the participants of a course. On tablets, the profiles open beside the list. */
@NgModule({
  imports: [CoreUserParticipantsPageModule, RouterModule],
  providers: [
    buildRoutes(() => [
      {
        path: '',
        component: CoreUserParticipantsPage,
        children: conditionalRoutes([{ path: ':userId', ...PARTICIPANT_ROUTE }], () => CoreScreen.isTablet),
      },
    ]),
  ],
})
export class CoreUserCourseLazyModule {}
