import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { module } from '../courses/make';
import { boxPackage, tapPackage } from './h5p-packages';
import { bookPackage, brokenPackage, recorderPackage, sortingPackage } from './h5p-tasks';

/** The activities have the ids 9400 to 9439. */
export const h5p = (): SiteSection => ({
  id: 911,
  name: 'Interactive contents',
  modules: [
    module(9400, 'h5pactivity', 'Tap three times', {
      completion: ['View', 'Receive a grade'],
      description: `<p>${bilingual('It remembers how far you are.', 'Es merkt sich, wie weit du bist.')}</p>`,
      files: { 'taps.h5p': tapPackage() },
    }),
    module(9401, 'h5pactivity', 'A box in a box', { files: { 'boxes.h5p': boxPackage() } }),
    module(9402, 'h5pactivity', 'Nothing is kept', {
      description: '<p>Whoever leaves before the end starts anew.</p>',
      files: { 'taps.h5p': tapPackage() },
      record: { enablesavestate: 0 },
    }),
    module(9403, 'h5pactivity', 'For your pleasure only', {
      files: { 'taps.h5p': tapPackage() },
      record: { enabletracking: 0, enablesavestate: 0 },
    }),
    module(9404, 'h5pactivity', 'Wants to be asked for', {
      description: '<p>Nobody knows how big it is, so it waits for you.</p>',
      files: { 'taps.h5p': tapPackage() },
      record: { hidesSize: true },
    }),
    module(9405, 'h5pactivity', 'One more in the text', {
      description:
        '<p>Try this first:</p><iframe class="h5p-iframe" src="@@SITE@@/h5p/embed.php?url=@@SITE@@/pluginfile.php/9400/mod_h5pactivity/content/0/taps.h5p">' +
        '</iframe>',
      files: { 'boxes.h5p': boxPackage() },
    }),
    module(9406, 'h5pactivity', 'Put things where they belong', { files: { 'sorting.h5p': sortingPackage() } }),
    module(9407, 'h5pactivity', 'A book to hand in', { files: { 'book.h5p': bookPackage() } }),
    module(9408, 'h5pactivity', 'Say something', { files: { 'recorder.h5p': recorderPackage() } }),
    module(9409, 'h5pactivity', 'Nothing at all', { files: { 'broken.h5p': brokenPackage() } }),
  ],
});
