import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { module } from '../courses/make';

/** The activities have the ids 9080 to 9119. The settings of the quizzes are in `../../quizzes/quizzes.ts`. */
export const quiz = (): SiteSection => ({
  id: 903,
  name: 'Quizzes',
  modules: [
    module(9080, 'quiz', 'Q&A on one page', {
      completion: ['View'],
      description: `<p>${bilingual('Five questions, as many attempts as you like.', 'Fünf Fragen, beliebig viele Versuche.')}</p>`,
    }),
    module(9081, 'quiz', 'Page by page', { description: '<p>Go back and forth as you like.</p>' }),
    module(9082, 'quiz', 'Only forward', { description: '<p>Each page is seen once.</p>' }),
    module(9083, 'quiz', 'For the train & the bus', {
      completion: ['Receive a grade'],
      description:
        '<p>Can be taken without a connection. Download it first, or just begin: that downloads it as well.</p>',
    }),
    module(9084, 'quiz', 'Ten minutes', { description: '<p>The clock runs from the first page on.</p>' }),
    module(9085, 'quiz', 'One minute, and one to submit', {
      description: '<p>What is not submitted in time can be for another minute.</p>',
    }),
    module(9086, 'quiz', 'Behind a password', { description: '<p>The password is <b>keystone</b>.</p>' }),
    module(9087, 'quiz', 'Two attempts, a while apart', {
      description: '<p>The second one is possible ten minutes after the first.</p>',
    }),
    module(9088, 'quiz', bilingual('Every type of question', 'Jede Art von Frage')),
    module(9089, 'quiz', 'Every type, offline'),
    module(9090, 'quiz', 'Closed since yesterday', { dates: { Opened: -9, Closed: -1 } }),
    module(9091, 'quiz', 'Nothing in it yet'),
    module(9092, 'quiz', 'With a rule that no app knows'),
    module(9093, 'quiz', 'Interactive with several tries'),
    module(9094, 'quiz', 'Immediate feedback'),
    module(9095, 'quiz', 'Adaptive mode'),
    module(9096, 'quiz', 'How sure are you?'),
    module(9097, 'quiz', 'How sure are you? At once'),
    module(9098, 'quiz', 'Ten to a page'),
  ],
});
