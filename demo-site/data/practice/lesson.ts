import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { ARCH } from '../courses/drawings';
import { module } from '../courses/make';

/** The activities have the ids 9120 to 9159. Their pages and settings are in `../../lessons/`. */
export const lesson = (): SiteSection => ({
  id: 904,
  name: 'Lessons',
  modules: [
    module(9120, 'lesson', 'Over the river', {
      groupmode: 2,
      completion: ['Go through the activity to the end'],
      description:
        '<p>Every type of page, a loop for those who don’t know the keystone, a fork and two guards. Can be taken without a connection.</p>',
    }),
    module(9121, 'lesson', 'Answers with points', {
      description: `<p>${bilingual('Some answers are worth more than others.', 'Manche Antworten zählen mehr als andere.')}</p>`,
    }),
    module(9122, 'lesson', 'Behind a door', { description: '<p>The password is <b>keystone</b>.</p>' }),
    module(9123, 'lesson', 'Two minutes', { description: '<p>The clock runs from the first page on.</p>' }),
    module(9124, 'lesson', 'Only once', { description: '<p>One attempt at each question, and at the lesson.</p>' }),
    module(9125, 'lesson', 'After the other one', { description: '<p>Opens for those who have done “Only once”.</p>' }),
    module(9126, 'lesson', 'Closed yesterday', { dates: { Closed: -1 } }),
    module(9127, 'lesson', 'With a drawing at hand', {
      files: { 'arch.svg': ARCH },
      description: '<p>A slide show with a menu.</p>',
    }),
    module(9128, 'lesson', 'Try again', { description: '<p>Three attempts at each question.</p>' }),
    module(9129, 'lesson', 'Only with a connection'),
  ],
});
