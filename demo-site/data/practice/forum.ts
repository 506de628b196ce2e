import type { SiteSection } from '../courses';

/** Its activities have the ids 9040 to 9079. */
export const forum = (): SiteSection => ({
  id: 902, name: 'Forums',
  modules: [],
});
