import type { SiteCourse } from '../courses';
import { CROWD } from '../crowd';

export const LECTURE = 95;

/** A course with a very large number of users and grades. */
export const lecture = (): SiteCourse => ({
  id: LECTURE,
  fullname: 'Open lecture: why things stand',
  shortname: 'OPEN',
  category: 1,
  format: 'topics',
  starts: -60,
  summary: '<p>Every week a building, and ten minutes of questions about it.</p>',
  students: ['busy', ...CROWD],
  teachers: ['teacher'],
  sections: [{ id: 950, name: 'General', modules: [] }],
});
