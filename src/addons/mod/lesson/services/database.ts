import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_MOD_LESSON_PASSWORD_TABLE = 'addon_mod_lesson_password';
export const ADDON_MOD_LESSON_RETAKES_TABLE = 'addon_mod_lesson_retakes';
export const ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE = 'addon_mod_lesson_page_attempts';
export const ADDON_MOD_LESSON_FINISHED_IN_SYNC_TABLE = 'addon_mod_lesson_retakes_finished_sync';

/** The password that the site has taken for a lesson. */
export interface AddonModLessonPasswordRecord {
  lessonid: number;
  /** Encrypted. */
  password: string;
  /** In milliseconds. */
  timemodified: number;
}

/** How far a retake has come on the device. There is one for each lesson. */
export interface AddonModLessonRetakeRecord {
  lessonid: number;
  /** How many retakes the site had seen finished. */
  retake: number;
  courseid: number;
  finished: number;
  outoftime?: number | null;
  /** In seconds. */
  timemodified?: number | null;
  /** Where the user has answered last. */
  lastquestionpage?: number | null;
  /** When the end of the retake was sent, if the site has not answered: it may have got it. In seconds. */
  sentat?: number | null;
}

/** Something done at a page: an answer, or a press on a button. */
export interface AddonModLessonPageAttemptRecord {
  lessonid: number;
  retake: number;
  pageid: number;
  /** In seconds. */
  timemodified: number;
  courseid: number;
  /** The form as JSON. */
  data: string | null;
  type: number;
  newpageid: number;
  correct: number;
  answerid: number | null;
  /** As JSON. */
  useranswer: string | null;
  /**
   * When the answer was sent, if the site has not replied: it may have got it. In seconds; empty when there is no such
   * doubt.
   */
  sentat?: number | null;
  /** How many answers to the same page the site had before. */
  sentafter?: number | null;
}

/** A retake that was finished offline, and that the site knows of since a sync. */
export interface AddonModLessonFinishedInSyncRecord {
  lessonid: number;
  retake: number;
  /** Where the user can go through it. */
  pageid: number;
  /** In seconds. */
  timefinished: number;
}

export const ADDON_MOD_LESSON_SCHEMAS: CoreSiteSchema[] = [
  {
    name: 'AddonModLessonProvider',
    version: 1,
    tables: [
      {
        name: ADDON_MOD_LESSON_PASSWORD_TABLE,
        columns: [
          { name: 'lessonid', type: 'INTEGER', primaryKey: true },
          { name: 'password', type: 'TEXT' },
          { name: 'timemodified', type: 'INTEGER' },
        ],
      },
    ],
  },
  {
    name: 'AddonModLessonOfflineProvider',
    version: 4,
    unsent: [ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE],
    tables: [
      {
        name: ADDON_MOD_LESSON_RETAKES_TABLE,
        columns: [
          { name: 'lessonid', type: 'INTEGER', primaryKey: true },
          { name: 'retake', type: 'INTEGER' },
          { name: 'courseid', type: 'INTEGER' },
          { name: 'finished', type: 'INTEGER' },
          { name: 'outoftime', type: 'INTEGER' },
          { name: 'timemodified', type: 'INTEGER' },
          { name: 'lastquestionpage', type: 'INTEGER' },
          { name: 'sentat', type: 'INTEGER' },
        ],
      },
      {
        name: ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
        columns: [
          { name: 'lessonid', type: 'INTEGER' },
          { name: 'retake', type: 'INTEGER' },
          { name: 'pageid', type: 'INTEGER' },
          { name: 'timemodified', type: 'INTEGER' },
          { name: 'courseid', type: 'INTEGER' },
          { name: 'data', type: 'TEXT' },
          { name: 'type', type: 'INTEGER' },
          { name: 'newpageid', type: 'INTEGER' },
          { name: 'correct', type: 'INTEGER' },
          { name: 'answerid', type: 'INTEGER' },
          { name: 'useranswer', type: 'TEXT' },
          { name: 'sentat', type: 'INTEGER' },
          { name: 'sentafter', type: 'INTEGER' },
        ],
        primaryKeys: ['lessonid', 'retake', 'pageid', 'timemodified'],
      },
    ],
  },
  {
    name: 'AddonModLessonSyncProvider',
    version: 1,
    tables: [
      {
        name: ADDON_MOD_LESSON_FINISHED_IN_SYNC_TABLE,
        columns: [
          { name: 'lessonid', type: 'INTEGER', primaryKey: true },
          { name: 'retake', type: 'INTEGER' },
          { name: 'pageid', type: 'INTEGER' },
          { name: 'timefinished', type: 'INTEGER' },
        ],
      },
    ],
  },
];
