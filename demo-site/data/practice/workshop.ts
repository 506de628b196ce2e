import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { module } from '../courses/make';

/** The activities have the ids 9160 to 9199. Their phases and settings are in `../../workshops`. */
export const workshop = (): SiteSection => ({
  id: 905,
  name: 'Workshops',
  modules: [
    module(9160, 'workshop', 'A tower of paper', {
      description: '<p>As high as you can with ten sheets, and no glue. It begins soon.</p>',
    }),
    module(9161, 'workshop', 'A bridge in < 10 words', {
      description: `<p>${bilingual('Describe a bridge so that others could draw it.', 'Beschreibe eine Brücke so, dass andere sie zeichnen könnten.')}</p>`,
      groupmode: 1,
    }),
    module(9162, 'workshop', 'Judged with points & comments', {
      description: '<p>How well does it explain, and how well is it written?</p>',
      groupmode: 2,
    }),
    module(9163, 'workshop', 'Judged with comments', { description: '<p>No grades, only what you think.</p>' }),
    module(9164, 'workshop', 'Judged with yes or no', {
      description: '<p>Three things that a good explanation has.</p>',
    }),
    module(9165, 'workshop', 'Judged with a rubric', { description: '<p>Find the level that fits best.</p>' }),
    module(9166, 'workshop', 'The teacher looks at it all', {
      description: '<p>Everybody has judged, and now it is the teacher’s turn.</p>',
      groupmode: 2,
    }),
    module(9167, 'workshop', 'Closed, with the best to read', { description: '<p>Thank you all.</p>' }),
    module(9168, 'workshop', 'Judged in a way that no app knows'),
    module(9169, 'workshop', 'Only a drawing', { description: '<p>One picture says it all.</p>' }),
  ],
});
