import type { SiteCourse } from '../courses';
import { module, page } from './make';

/** A course for users who know the key, and for guests. */
export const night = (): SiteCourse => ({
  id: 4,
  fullname: 'Cities at night',
  shortname: 'NIGHT',
  category: 4,
  format: 'topics',
  starts: -3,
  summary: '<p>Light, noise and who is awake.</p>',
  picture: '/22/course/overviewfiles/picture.svg',
  students: ['mei'],
  teachers: ['teacher'],
  isOpen: true,
  enrolmentKey: 'owl',
  takesGuests: true,
  sections: [
    { id: 40, name: 'General', modules: [module(401, 'forum', 'Announcements')] },
    {
      id: 41,
      name: 'Light',
      summary: '<p>How many stars can you see from your window?</p>',
      modules: [
        module(411, 'page', 'The price of a bright street', { files: page('Moths pay it first.') }),
        module(412, 'assign', 'Count the stars', { dates: { Due: 12 }, completion: ['Make a submission'] }),
      ],
    },
    { id: 42, name: 'Noise', modules: [module(421, 'forum', 'What keeps you awake?')] },
  ],
});
