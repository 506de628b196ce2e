/*
 * Supplies the sample notes that users of the demo site have written about each other. The notes
 * are kept as short tuples without id, time and, mostly, author; notes() turns them into full
 * objects. Nothing is cached, so the times move along with the clock from one call to the next.
 */
import type { AddonNotesPublishState } from '@/addons/notes/types';

/** A note by one user about another. */
export interface SiteNote {
  id: number;
  courseid: number;
  /** User name. */
  about: string;
  author: string;
  publishstate: AddonNotesPublishState;
  /** HTML. */
  content: string;
  /** In seconds. */
  time: number;
}

const DAY = 86400;

/** Some are notes as teachers write them, and some try to run a script in the app. */
const NOTES: [
  courseid: number,
  about: string,
  publishstate: AddonNotesPublishState,
  content: string,
  author?: string,
][] = [
  [2, 'student', 'course', '<p>Sees at once where a bridge would break. Ask her to explain it to the others.</p>'],
  [2, 'samuel', 'course', 'Missed the excursion; his bus broke down. He may hand in <strong>a week later</strong>.'],
  [2, 'mei', 'course', 'if x&lt;y then z &amp; so on'],
  [
    2,
    'lena',
    'course',
    '<img src="x" onerror="document.title = \'A script of a note\'"><script>document.title = \'A script of a note\'</script>Asks for harder exercises.',
    'admin',
  ],
  [
    2,
    'mei',
    'site',
    '&lt;img src=x onerror="document.title = \'A script of a note\'"&gt; was in her application. It is no mistake: she looks for holes in the site.',
    'admin',
  ],
  [2, 'student', 'site', '<p>Uses a screen reader. Give pictures a description.</p>'],
  [2, 'student', 'personal', '<p>Recommend her for the summer school.</p>'],
  [2, 'lena', 'personal', 'Talk to her about the final project.'],
  [90, 'aino', 'course', 'Comes by train, and sometimes late.'],
  [90, 'bilal', 'personal', 'Has built a real bridge!'],
];

/**
 * The position in the list decides both id and age, so inserting a note in the middle shifts those
 * after it. The first note gets id 1000 and is 0.3 days (25920 seconds) old, the second gets 1001
 * and is 1.3 days old. A missing author becomes "teacher". The second map rounds down again, since
 * the product with a fraction need not be a whole number.
 */
export const notes = (): SiteNote[] =>
  NOTES.map(([courseid, about, publishstate, content, author = 'teacher'], index) => ({
    id: 1000 + index,
    courseid,
    about,
    author,
    publishstate,
    content,
    time: Math.floor(Date.now() / 1000) - (index + 0.3) * DAY,
  })).map((note) => ({ ...note, time: Math.floor(note.time) }));
