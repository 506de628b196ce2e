import type { SiteSection } from '../courses';

/** Its activities have the ids 9280 to 9319. */
export const scorm = (): SiteSection => ({
  id: 908, name: 'Packages',
  modules: [],
});
