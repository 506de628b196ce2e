import type { Route } from '@angular/router';

/** The profile of a participant. From there, people can swipe to the next one. */
export const PARTICIPANT_ROUTE: Omit<Route, 'path'> = {
  loadChildren: async () => (await import('./profile-lazy.module')).CoreUserProfileLazyModule,
  data: { swipeManagerSource: 'participants' },
};
