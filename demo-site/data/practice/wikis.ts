import { bilingual } from '../../text-filter';
import type { SiteModule } from '../courses';
import { module } from '../courses/make';

/** Wikis and chats. They have the ids 9335 to 9359. Their contents are in `../wikis.ts` and `../chats.ts`. */
export const wikis = (): SiteModule[] => [
  module(9335, 'wiki', 'Our town, in our words', {
    description: `<p>${bilingual('Everybody writes here, and everybody mends what others have written.', 'Alle schreiben hier, und alle verbessern, was andere geschrieben haben.')}</p>`,
    record: { firstpagetitle: 'Welcome' },
    completion: ['View'],
  }),
  module(9336, 'wiki', 'My notebook', {
    description: '<p>One for each of you. Only you and your teacher see it.</p>',
    record: { firstpagetitle: 'My notebook', wikimode: 'individual' },
  }),
  module(9337, 'wiki', 'Maps & tales of each region', {
    groupmode: 2,
    description: '<p>Write about your own region, and look at what the others do.</p>',
    record: { firstpagetitle: 'Our region' },
  }),
  module(9338, 'wiki', 'Diaries, seen by the group', {
    groupmode: 1,
    record: { firstpagetitle: 'Diary', wikimode: 'individual' },
  }),
  module(9339, 'wiki', 'Still an empty page', { record: { firstpagetitle: 'Q+A' } }),
  module(9345, 'chat', 'Q&A: the open door', {
    description: '<p>Somebody is always here. Ask anything.</p>',
    record: { schedule: 0 },
    completion: ['View'],
  }),
  module(9346, 'chat', 'A table for each region', { groupmode: 2, dates: { 'Next chat time': 1 } }),
  module(9347, 'chat', 'Nobody has been here'),
];
