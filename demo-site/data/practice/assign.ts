import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { module, pdf } from '../courses/make';

/** The activities have the ids 9000 to 9039. The settings of the assignments are in `../../assignments`. */
export const assign = (): SiteSection => ({
  id: 901,
  name: 'Assignments',
  modules: [
    module(9000, 'assign', 'Write about a bridge & who built it', {
      completion: ['Make a submission'],
      description: `<p>${bilingual('Any bridge you like. It is a draft until you submit it.', 'Eine Brücke, die du magst. Bis zur Abgabe ist es ein Entwurf.')}</p>`,
    }),
    module(9001, 'assign', 'Photograph the bridge at Llanfairpwllgwyngyllgogerychwyrndrobwllllantysiliogogogoch', {
      dates: { Opened: -3, Due: 5 },
      files: { 'How to hold the camera.pdf': pdf('How to hold the camera') },
      description: '<p>Up to three pictures.</p>',
    }),
    module(9002, 'assign', 'Write & draw', {
      dates: { Due: 3, 'Submissions close': 6 },
      description: '<p>A text and a drawing, both your own work.</p>',
    }),
    module(9003, 'assign', 'An essay in < 10 minutes', {
      dates: { Due: 9 },
      description: '<p>The clock runs from the first word on.</p>',
    }),
    module(9004, 'assign', 'Build it together', {
      groupmode: 1,
      dates: { Due: 12 },
      description: `<p>${bilingual('One text for each group.', 'Ein Text für jede Gruppe.')}</p>`,
    }),
    module(9005, 'assign', 'Graded without names', {
      description: '<p>The teacher sees numbers in place of names.</p>',
    }),
    module(9006, 'assign', bilingual('Three attempts', 'Drei Versuche'), {
      description: '<p>The teacher decides who may try again.</p>',
    }),
    module(9007, 'assign', 'The essay of the class', {
      groupmode: 2,
      dates: { Due: -1 },
      description: '<p>Why does an arch stand? Two paragraphs are enough.</p>',
    }),
    module(9008, 'assign', 'From "Poor" to "Excellent"', {
      description: '<p>Four steps from poor to excellent.</p>',
      grading: {
        grade: -3,
        scale: 'Poor, Fair, Good, Excellent',
        outcomes: [{ id: '12', name: 'Explains &amp; argues', scale: 'Not yet, Now &amp; then, Yes' }],
      },
    }),
    module(9009, 'assign', 'Twenty words'),
    module(9010, 'assign', 'Due yesterday', { dates: { Due: -1, 'Submissions close': 4 } }),
    module(9011, 'assign', 'Bring a stone', {
      description: '<p>Nothing to submit online. Put it on the table by the door.</p>',
    }),
    module(9012, 'assign', 'With a rubric', {
      grading: { grade: 100, advancedgrading: [{ area: 'submissions', method: 'rubric' }] },
    }),
    module(9013, 'assign', 'With a sketchpad that no app knows'),
    module(9014, 'assign', 'Marked, reviewed, released'),
    module(9015, 'assign', 'With a statement to accept'),
  ],
});
