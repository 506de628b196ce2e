import { bilingual } from '../../text-filter';
import { FORMULAS, WORDS } from '../../databases/templates';
import type { SiteSection } from '../courses';
import { module } from '../courses/make';
import { dateOf } from '../dates';

/** The activities have the ids 9200 to 9239. Their fields and entries are in `../../databases/practice.ts`. */
export const data = (): SiteSection => ({
  id: 906,
  name: 'Databases',
  modules: [
    module(9200, 'data', 'Trips & tours, with every kind of field', {
      description: `<p>${bilingual('Trips, with one field of each type.', 'Ausflüge, mit einem Feld jeder Art.')}</p>`,
      record: { comments: true },
    }),
    module(9201, 'data', 'Recipes & tricks for the class', {
      description: '<p>The teacher has a look before everybody sees them.</p>',
      record: { approval: true, manageapproved: false, assessed: 1, scale: 5, comments: true },
      completion: ['Add an entry'],
    }),
    module(9202, 'data', 'Two books from everybody', {
      description: '<p>Add yours, then see those of others.</p>',
      record: { requiredentries: 3, requiredentriestoview: 2 },
    }),
    module(9203, 'data', 'Eighty words', { record: WORDS }),
    module(9204, 'data', 'Finds of each group', { groupmode: 1 }),
    module(9205, 'data', 'Opens next month', { record: { timeavailablefrom: dateOf('Opens', 30) } }),
    module(9206, 'data', 'Closed last week', { record: { timeavailableto: dateOf('Closes', -7) } }),
    module(9207, 'data', 'Nothing collected yet'),
    module(9208, 'data', 'Difficult names', { record: FORMULAS }),
  ],
});
