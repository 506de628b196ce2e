import type { SiteSection } from '../courses';

/** Its activities have the ids 9200 to 9239. */
export const data = (): SiteSection => ({
  id: 906, name: 'Databases',
  modules: [],
});
