import type { Route } from '@angular/router';

/** The profile of a participant, from where one can swipe on to the next. */
export const PARTICIPANT_ROUTE: Omit<Route, 'path'> = {
  loadChildren: async () => (await import('./profile-lazy.module')).CoreUserProfileLazyModule,
  data: { swipeManagerSource: 'participants' },
};
