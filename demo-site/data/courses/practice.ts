import type { SiteCourse } from '../courses';
import { assign } from '../practice/assign';
import { data } from '../practice/data';
import { forum } from '../practice/forum';
import { h5p } from '../practice/h5p';
import { lesson } from '../practice/lesson';
import { questionnaires } from '../practice/questionnaires';
import { quiz } from '../practice/quiz';
import { resources } from '../practice/resources';
import { scorm } from '../practice/scorm';
import { words } from '../practice/words';
import { workshop } from '../practice/workshop';
import { CLASS } from '../users';

/**
 * A course with a section for each type of activity, in which all variants of this type are. Thirty students are in it.
 */
export const practice = (): SiteCourse => ({
  id: 90,
  fullname: 'The practice room: trial & error',
  shortname: 'PRACTICE',
  category: 5,
  format: 'topics',
  starts: -10,
  summary: '<p>One of each, to try things out.</p>',
  students: [...CLASS],
  teachers: ['teacher'],
  sections: [
    { id: 900, name: 'General', modules: [] },
    assign(),
    forum(),
    quiz(),
    lesson(),
    workshop(),
    data(),
    questionnaires(),
    scorm(),
    words(),
    resources(),
    h5p(),
  ],
});
