import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { module } from '../courses/make';
import { dateOf } from '../dates';

/** The activities have the ids 9040 to 9079. Their discussions are in `../../forums/practice.ts`. */
export const forum = (): SiteSection => ({
  id: 902,
  name: 'Forums',
  modules: [
    module(9040, 'forum', 'News of the practice room', { record: { type: 'news' } }),
    module(9041, 'forum', 'Bridges we know & love', {
      description: `<p>${bilingual('Two dozen discussions, in any order you like.', 'Zwei Dutzend Themen, in beliebiger Reihenfolge.')}</p>`,
      completion: ['Start a discussion'],
    }),
    module(9042, 'forum', 'Answer first', {
      description: '<p>You see what others say once you have said something.</p>',
      record: { type: 'qanda' },
    }),
    module(9043, 'forum', 'One question only', { record: { type: 'single' } }),
    module(9044, 'forum', 'Closed since last week', { record: { cutoffdate: dateOf('Closes', -7) } }),
    module(9045, 'forum', 'With ratings', {
      description: '<p>Teachers give up to five points.</p>',
      record: { assessed: 1, scale: 5 },
    }),
    module(9046, 'forum', 'Five hundred posts'),
    module(9047, 'forum', 'Nothing in it yet', { record: { maxattachments: 0 } }),
  ],
});
