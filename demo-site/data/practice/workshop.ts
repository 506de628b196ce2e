import type { SiteSection } from '../courses';

/** Its activities have the ids 9160 to 9199. */
export const workshop = (): SiteSection => ({
  id: 905, name: 'Workshops',
  modules: [],
});
