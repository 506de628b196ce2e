import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { module } from '../courses/make';

/** The activities have the ids 9240 to 9279. The options of the choices are in `../choices.ts`. */
export const questionnaires = (): SiteSection => ({
  id: 907,
  name: 'Choices, feedback & surveys',
  modules: [
    module(9240, 'choice', 'When & how do we go?', {
      description: `<p>${bilingual('The bridge is the same on all days.', 'Die Brücke ist an allen Tagen dieselbe.')}</p>`,
      completion: ['Make a choice'],
    }),
    module(9241, 'choice', 'What do you put on your bread?', {
      description: '<p>As many as you like, as long as there is some left.</p>',
      record: { allowmultiple: true, limitanswers: true, showavailable: true, limit: 9, showresults: 3 },
    }),
    module(9242, 'choice', 'Where we went last year', {
      dates: { Closes: -20 },
      record: { showresults: 2, publish: false },
    }),
    module(9243, 'choice', 'Once and for all', { record: { allowupdate: false, showresults: 0 } }),
    module(9244, 'choice', 'A boat for the summer', { dates: { Opens: 12 } }),
    module(9246, 'feedback', 'How was the tour?', {
      description: `<p>${bilingual('Three pages, and some questions come and go.', 'Drei Seiten, und manche Fragen kommen und gehen.')}</p>`,
      completion: ['Submit feedback'],
    }),
    module(9247, 'feedback', 'The "anonymous" box', {
      record: { anonymous: 1, multiple_submit: false, publish_stats: true },
    }),
    module(9248, 'feedback', 'Closed since yesterday', { dates: { Closes: -1 } }),
    module(9249, 'feedback', 'Without any questions yet'),
    module(9251, 'feedback', 'No robots, please'),
    module(9250, 'survey', 'How this course is going', {
      description: '<p>Ten questions of the usual kind. Nobody is named.</p>',
      completion: ['Complete the survey'],
    }),
  ],
});
