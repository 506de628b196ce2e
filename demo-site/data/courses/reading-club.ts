import type { SiteCourse } from '../courses';
import { module } from './make';

/** A course that consists of a single activity. */
export const readingClub = (): SiteCourse => ({
  id: 5,
  fullname: 'Reading club',
  shortname: 'READ',
  category: 3,
  format: 'singleactivity',
  isOpen: true,
  summary: '<p>One book a month. Nobody has to finish it.</p>',
  takesGuests: true,
  guestPassword: 'moon',
  students: ['student', 'samuel'],
  teachers: ['lena'],
  sections: [
    {
      id: 50,
      name: 'General',
      modules: [module(501, 'forum', "This month's book", { description: '<p>80 pages by Thursday.</p>' })],
    },
  ],
});
