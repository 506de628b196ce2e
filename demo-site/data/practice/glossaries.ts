import { bilingual } from '../../text-filter';
import type { SiteModule } from '../courses';
import { module } from '../courses/make';

/** The activities have the ids 9320 to 9334. Their entries are in `../glossary-entries.ts`. */
export const glossaries = (): SiteModule[] => [
  module(9320, 'glossary', 'Five thousand words', {
    description: '<p>More than anybody can read. In any order you like.</p>',
  }),
  module(9321, 'glossary', 'With authors, comments & ratings', {
    description: `<p>${bilingual('Teachers give up to ten points.', 'Lehrende geben bis zu zehn Punkte.')}</p>`,
    record: { displayformat: 'encyclopedia', allowcomments: 1, assessed: 1, scale: 10 },
  }),
  module(9322, 'glossary', 'Each word once, and looked through', {
    description: '<p>A teacher reads new entries before others do.</p>',
    record: { allowduplicatedentries: 0, defaultapproval: 0 },
  }),
  module(9323, 'glossary', 'Nothing in it yet', { record: { browsemodes: ['letter'], usedynalink: 0 } }),
];
