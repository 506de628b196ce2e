/*
 * Turns a table of texts into a course: a general section with one page, then a section per row
 * with a page, a link, a text file and a choice. The row index drives all that differs between
 * weeks. Ids move on by ten, so the third row has section 33 and activities 331 to 334. Its choice
 * closes on day -10 + 2 * 7 = 4, counted from today, so some choices are closed and others still
 * open.
 */
import type { SiteCourse } from '../courses';
import { module, page } from './make';

/**
 * The topic names both the section and its page, and the third text fills the page and the notes
 * file, so markup in it would show up as plain text in the notes. Eight rows fit the course dates:
 * the last choice closes on day 39, where the course ends. A tenth row would get section id 40 and
 * activity id 401, which the night course uses.
 */
const WEEKS: [topic: string, summary: string, read: string][] = [
  [
    'Before you climb',
    'What to take along, and what to leave.',
    'A map, water, a coat. The rest is vanity, and you carry it.',
  ],
  [
    'Plates that collide',
    'A few centimetres a year are enough.',
    'Nails grow as fast as continents move. It only takes longer to notice.',
  ],
  [
    'Fire from below',
    'Some mountains arrive overnight.',
    'One began as a crack in a field. A year later it was 300 metres high.',
  ],
  [
    'Ice at work',
    'Glaciers are slow, but they have time.',
    'A valley like a V was cut by a river. One like a U was planed by ice.',
  ],
  [
    'Rain, always rain',
    'How water takes a mountain apart.',
    'Every river that runs brown carries a summit to the sea.',
  ],
  [
    'Life at the top',
    'Who lives where nothing grows?',
    'Cushion plants keep their own weather: inside it is ten degrees warmer.',
  ],
  ['People and passes', 'Salt, silk and snow.', 'Roads over mountains are older than the countries on either side.'],
  [
    'What remains',
    'Old mountains look like hills.',
    'Where you see gentle slopes, there may once have been a range as high as any today.',
  ],
];

/** A course with weekly sections. It is small, so that tests can download all of it. */
export const mountains = (): SiteCourse => ({
  id: 3,
  fullname: 'Mountains',
  shortname: 'MOUNTAINS',
  category: 2,
  format: 'weeks',
  starts: -17,
  ends: 39,
  summary: '<p>How they grow, and how the rain takes them down again.</p>',
  picture: '/21/course/overviewfiles/picture.svg',
  students: ['student', 'lena'],
  teachers: ['teacher'],
  blocks: [{ id: 31, name: 'blog_menu', title: 'Blog' }],
  sections: [
    {
      id: 30,
      name: 'General',
      modules: [
        module(301, 'page', 'How this course works', {
          completion: ['View'],
          files: page('Each week a page and a question.'),
        }),
      ],
    },
    ...WEEKS.map(([topic, summary, text], index) => ({
      id: 31 + index,
      name: topic,
      summary: `<p>${summary}</p>`,
      modules: [
        module(311 + index * 10, 'page', topic, { completion: ['View'], files: page(text) }),
        module(312 + index * 10, 'url', 'Look closer', {
          completion: 'manual',
          link: `https://example.com/mountains/${index + 1}`,
        }),
        module(313 + index * 10, 'resource', 'Notes of the week', {
          completion: 'manual',
          files: { [`Week ${index + 1}.txt`]: `${topic}\n\n${text}\n` },
        }),
        module(314 + index * 10, 'choice', 'One question', {
          completion: ['Make a choice'],
          dates: { Closes: -10 + index * 7 },
        }),
      ],
    })),
  ],
});
