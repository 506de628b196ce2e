import type { SiteSection } from '../courses';
import { glossaries } from './glossaries';
import { wikis } from './wikis';

/** The activities have the ids 9320 to 9359. */
export const words = (): SiteSection => ({
  id: 909,
  name: 'Glossaries, wikis & chats',
  modules: [...glossaries(), ...wikis()],
});
