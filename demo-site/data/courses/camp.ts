/*
 * Builds two courses for the same campers: a week with one section per day, and a guide whose
 * single page shows a drawing. The week comes from a table of days, with an empty general section
 * put in front. Both functions return a new course object on each call, but the campers and the
 * week's activities are made once, when the module loads, and are shared between calls.
 */
import type { SiteCourse, SiteModule } from '../courses';
import { tapPackage } from '../practice/h5p-packages';
import { CABLES } from './drawings';
import { module, page } from './make';

/**
 * Spread into both courses. The spread copies only the references, so a student pushed into one
 * course's list would also be in the other's.
 */
const CAMPERS = { students: ['noa', 'keira'], teachers: ['teacher'] };

/**
 * Key order is section order, and the position of a day gives its section id: Monday becomes 871
 * and Thursday 874. A day inserted in the middle shifts the ids after it.
 */
const DAYS: Record<string, SiteModule[]> = {
  Monday: [
    module(9500, 'assign', 'The camp, drawn and told', { completion: ['Make a submission'], dates: { Due: 9 } }),
    module(9501, 'forum', 'Around the fire'),
    module(9502, 'quiz', 'What floats?'),
  ],
  Tuesday: [
    module(9503, 'lesson', 'Reading the water'),
    module(9504, 'choice', 'Who cooks on Friday?'),
    module(9505, 'survey', 'How you learn out here'),
    module(9506, 'feedback', 'What is missing in the tent?'),
  ],
  Wednesday: [
    module(9507, 'data', 'Birds that we have seen', { record: { comments: true } }),
    module(9508, 'glossary', 'Words for water'),
    module(9509, 'wiki', 'The logbook', { record: { firstpagetitle: 'Logbook' } }),
  ],
  Thursday: [
    module(9510, 'workshop', 'A raft on paper'),
    module(9511, 'scorm', 'Three knots', { files: { 'truss.zip': '' } }),
    module(9512, 'h5pactivity', 'Skip a stone', { files: { 'taps.h5p': tapPackage() } }),
    module(9513, 'page', 'How to leave a camp', { completion: 'manual', files: page('As if nobody had been here.') }),
  ],
};

/** A course for tests without a connection. It has one activity of each type that can be used offline. */
export const camp = (): SiteCourse => ({
  id: 87,
  fullname: 'A week at the river',
  shortname: 'CAMP',
  category: 2,
  format: 'topics',
  starts: -1,
  ...CAMPERS,
  summary: '<p>Download it before the bus leaves. There is no line behind the hill.</p>',
  sections: [
    { id: 870, name: 'General', modules: [] },
    ...Object.entries(DAYS).map(([name, modules], index) => ({ id: 871 + index, name, modules })),
  ],
});

/** A second course for these tests, with things to read. */
export const riverGuide = (): SiteCourse => ({
  id: 88,
  fullname: 'The river guide',
  shortname: 'GUIDE',
  category: 2,
  format: 'topics',
  starts: -1,
  ...CAMPERS,
  summary: '<p>What lives in it, and what lives from it.</p>',
  sections: [
    {
      id: 880,
      name: 'General',
      modules: [
        module(9530, 'page', 'The bridge upstream', {
          files: {
            'index.html': '<p>It hangs from two cables.</p><p><img src="cables.svg" alt="A bridge that hangs"></p>',
            'cables.svg': CABLES,
          },
        }),
      ],
    },
  ],
});
