import type { SiteSection } from '../courses';

/** Its activities have the ids 9080 to 9119. */
export const quiz = (): SiteSection => ({
  id: 903, name: 'Quizzes',
  modules: [],
});
