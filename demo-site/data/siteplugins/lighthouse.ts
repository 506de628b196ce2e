/*
 * Builds the data of a demo course with two sections in the trail format. Each call returns a new
 * course object, but the room object is shared between them. The room travels in the record of
 * module 9791, where roomOf looks for it; without that entry the module would get the toll house
 * instead.
 */
import type { SiteCourse } from '../courses';
import { module, page } from '../courses/make';
import type { EscapeRoom } from './rooms';

/**
 * tryCode trims what the user typed and compares strings, so ' 312 ' opens the room and '0312'
 * doesn't. Both clues give the code away and have to change with it.
 */
const LAMP_ROOM: EscapeRoom = {
  code: '312',
  clues: [
    { title: 'The stairs', text: 'Somebody has counted them on the wall: <b>312</b>.' },
    { title: 'The lamp', text: 'It counts as well. It begins anew after every three hundred and twelve turns.' },
  ],
};

/** A course with a format that comes from a plugin. */
export const LIGHTHOUSE_COURSE = (): SiteCourse => ({
  id: 97,
  fullname: 'A night in the lighthouse',
  shortname: 'LIGHT',
  category: 2,
  format: 'trail',
  starts: -3,
  summary: '<p>One way up, one way down. The next stop opens when you are ready.</p>',
  students: ['student', 'mei', 'samuel', 'lena', 'aino', 'bilal'],
  teachers: ['teacher'],
  sections: [
    {
      id: 970,
      name: 'The door',
      modules: [
        module(9790, 'page', 'What to bring', { files: page('A lamp, a pencil, warm socks.'), completion: 'manual' }),
      ],
    },
    {
      id: 971,
      name: 'The lamp room',
      summary: '<p>Bring your own light.</p>',
      modules: [
        module(9791, 'escaperoom', 'Who counts the turns?', {
          completion: 'manual',
          description: '<p>The door has fallen shut behind you.</p>',
          record: { room: LAMP_ROOM },
        }),
        module(9792, 'page', 'How a lens bends light', {
          files: page('Rings of glass, each a little steeper than the last.'),
        }),
      ],
    },
  ],
});
