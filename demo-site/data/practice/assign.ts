import type { SiteSection } from '../courses';

/** Its activities have the ids 9000 to 9039. */
export const assign = (): SiteSection => ({
  id: 901, name: 'Assignments',
  modules: [],
});
