/*
 * Builds the course section with SCORM packages. A package is given as a file name, and several
 * activities use the same one with different settings in `record`, dates or completion rules, so
 * that a difference between them comes from the settings and not from the content. For example,
 * "Only twice" and "Straight into it" both use `truss.zip`, but the first sets `maxattempt` to 2
 * and the second sets `skipview` and `hidetoc`.
 */
import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { module } from '../courses/make';

/** The contents of these packages are in `demo-site/scorm/packages.ts`. */
const QUIZ = { 'truss.zip': '' };
/**
 * Shared by two activities: one is completed by finishing the package, the other sets `auto` and
 * `autocommit`. Another file name here changes both, so a package for only one of them belongs in
 * its own `files`, as with `two-ways.zip`.
 */
const WALK = { 'walk.zip': '' };

/** The activities have the ids 9280 to 9319. */
export const scorm = (): SiteSection => ({
  id: 908,
  name: 'Packages',
  modules: [
    module(9280, 'scorm', 'Three questions', {
      completion: ['View', 'Complete the package'],
      description: `<p>${bilingual('It knows where you have stopped.', 'Es weiß, wo du aufgehört hast.')}</p>`,
      files: QUIZ,
    }),
    module(9281, 'scorm', 'There & back: a walk over the bridge', {
      completion: ['Complete the package'],
      description: '<p>First the near bank, then the bridge, then the far bank.</p>',
      files: WALK,
    }),
    module(9282, 'scorm', 'A walk that leads on by itself', {
      files: WALK,
      record: { auto: true, autocommit: true, grademethod: 0 },
    }),
    module(9283, 'scorm', 'Only twice', {
      description: '<p>Two attempts, and then the door is closed.</p>',
      files: QUIZ,
      record: { maxattempt: 2, forcenewattempt: 1, lastattemptlock: true, whatgrade: 3 },
    }),
    module(9284, 'scorm', 'Not yet open', {
      dates: { Opens: 7 },
      description: '<p>Come back in a week.</p>',
      files: QUIZ,
    }),
    module(9285, 'scorm', 'Two ways to go', {
      files: { 'two-ways.zip': '' },
      record: { displayattemptstatus: 0, hidebrowse: true },
    }),
    module(9286, 'scorm', 'Straight into it', { files: QUIZ, record: { skipview: 2, hidetoc: 3 } }),
    module(9287, 'scorm', 'Of another standard', { files: QUIZ, record: { version: 'SCORM_2004_3' } }),
    module(9288, 'scorm', 'Eighty points to pass', { files: { 'test.zip': '' } }),
    module(9289, 'scorm', 'Never says goodbye', { files: { 'counter.zip': '' } }),
    module(9290, 'scorm', 'In a window of its own', { files: { 'window.zip': '' } }),
  ],
});
