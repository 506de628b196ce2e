import type { SiteSection } from '../courses';

/** Its activities have the ids 9400 to 9439. */
export const h5p = (): SiteSection => ({
  id: 911, name: 'Interactive contents',
  modules: [],
});
