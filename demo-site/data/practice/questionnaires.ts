import type { SiteSection } from '../courses';

/** Its activities have the ids 9240 to 9279. */
export const questionnaires = (): SiteSection => ({
  id: 907, name: 'Choices, feedback and surveys',
  modules: [],
});
