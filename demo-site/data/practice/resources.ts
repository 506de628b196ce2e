import type { SiteSection } from '../courses';

/** Its activities have the ids 9360 to 9399. */
export const resources = (): SiteSection => ({
  id: 910, name: 'To read and to open',
  modules: [],
});
