import type { SiteCourse } from '../courses';
import { CROWD } from '../crowd';

export const LECTURE = 95;

/** A lecture hall full of people, and a gradebook that goes on and on. */
export const lecture = (): SiteCourse => ({
  id: LECTURE, fullname: 'Open lecture: why things stand', shortname: 'OPEN', category: 1, format: 'topics', starts: -60,
  summary: '<p>Every week a building, and ten minutes of questions about it.</p>',
  students: ['busy', ...CROWD], teachers: ['teacher'],
  sections: [{ id: 950, name: 'General', modules: [] }],
});
