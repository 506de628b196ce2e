/**
 * Maps the short name of an activity module to a readable name and a purpose. Lookups from outside
 * go through typeOf, because the table itself is not exported, and callers don't have to handle
 * undefined.
 */
interface ModuleType {
  name: string;
  /** Purpose of the activity. It determines the colour of the icon. */
  purpose: string;
}

/**
 * The undefined in the value type makes the compiler treat a lookup as possibly missing, which is
 * why typeOf needs its fallback.
 */
const TYPES: Record<string, ModuleType | undefined> = {
  assign: { name: 'Assignment', purpose: 'assessment' },
  bigbluebuttonbn: { name: 'Video meeting', purpose: 'communication' },
  book: { name: 'Book', purpose: 'content' },
  chat: { name: 'Chat', purpose: 'communication' },
  choice: { name: 'Choice', purpose: 'communication' },
  data: { name: 'Database', purpose: 'collaboration' },
  feedback: { name: 'Feedback', purpose: 'communication' },
  folder: { name: 'Folder', purpose: 'content' },
  forum: { name: 'Forum', purpose: 'collaboration' },
  glossary: { name: 'Glossary', purpose: 'collaboration' },
  h5pactivity: { name: 'Interactive content', purpose: 'content' },
  imscp: { name: 'Content package', purpose: 'content' },
  lesson: { name: 'Lesson', purpose: 'content' },
  lti: { name: 'External tool', purpose: 'content' },
  page: { name: 'Page', purpose: 'content' },
  quiz: { name: 'Quiz', purpose: 'assessment' },
  resource: { name: 'File', purpose: 'content' },
  scorm: { name: 'Learning package', purpose: 'content' },
  survey: { name: 'Survey', purpose: 'communication' },
  url: { name: 'Link', purpose: 'content' },
  wiki: { name: 'Wiki', purpose: 'collaboration' },
  workshop: { name: 'Workshop', purpose: 'assessment' },
};

/**
 * A modname without an entry gets a general one: "quiz" gives Quiz with the purpose assessment,
 * while "poll" gives Activity with the purpose other.
 */
export const typeOf = (modname: string): ModuleType => TYPES[modname] ?? { name: 'Activity', purpose: 'other' };
