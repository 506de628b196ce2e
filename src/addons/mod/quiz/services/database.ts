import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_MOD_QUIZ_ATTEMPTS_TABLE = 'addon_mod_quiz_attempts';
export const ADDON_MOD_QUIZ_SENT_TABLE = 'addon_mod_quiz_sent';
export const ADDON_MOD_QUIZ_PASSWORDS_TABLE = 'addon_mod_quiz_access_password';

/** An attempt with answers that the site doesn't know. The answers themselves are with the questions. */
export interface AddonModQuizOfflineAttempt {
  /** As the site knows the attempt. */
  id: number;
  /** Its number; 0 when the site didn't say. */
  attempt: number;
  courseid: number;
  userid: number;
  quizid: number;
  /** Id of the course module: the site doesn't tell it any more when the quiz was deleted. */
  cmid?: number | null;
  currentpage: number;
  /** In seconds, as the next one. */
  timecreated: number;
  timemodified: number;
  /** 1 when the user has submitted it. */
  finished: number;
}

/** An attempt that was sent, while nobody knows whether it has arrived. */
export interface AddonModQuizSentRecord {
  attemptid: number;
  /** JSON of `AddonModQuizSent`. Earlier versions of the app only had sequence checks there. */
  sequencechecks: string;
}

/** The password that the site has taken for a quiz. */
export interface AddonModQuizPasswordRecord {
  /** Of the quiz. */
  id: number;
  /** Encrypted; old ones may not be. */
  password: string;
  /** In milliseconds. */
  timemodified: number;
}

export const ADDON_MOD_QUIZ_SCHEMAS: CoreSiteSchema[] = [
  {
    name: 'AddonModQuizOfflineProvider',
    version: 2,
    unsent: [ADDON_MOD_QUIZ_ATTEMPTS_TABLE],
    tables: [
      {
        name: ADDON_MOD_QUIZ_ATTEMPTS_TABLE,
        columns: [
          { name: 'id', type: 'INTEGER', primaryKey: true },
          { name: 'attempt', type: 'INTEGER' },
          { name: 'courseid', type: 'INTEGER' },
          { name: 'userid', type: 'INTEGER' },
          { name: 'quizid', type: 'INTEGER' },
          { name: 'currentpage', type: 'INTEGER' },
          { name: 'timecreated', type: 'INTEGER' },
          { name: 'timemodified', type: 'INTEGER' },
          { name: 'finished', type: 'INTEGER' },
          { name: 'cmid', type: 'INTEGER' },
        ],
      },
    ],
  },
  {
    name: 'AddonModQuizSyncProvider',
    version: 1,
    tables: [
      {
        name: ADDON_MOD_QUIZ_SENT_TABLE,
        columns: [
          { name: 'attemptid', type: 'INTEGER', primaryKey: true },
          { name: 'sequencechecks', type: 'TEXT', notNull: true },
        ],
      },
    ],
  },
  {
    name: 'AddonModQuizAccessPasswordHandler',
    version: 1,
    tables: [
      {
        name: ADDON_MOD_QUIZ_PASSWORDS_TABLE,
        columns: [
          { name: 'id', type: 'INTEGER', primaryKey: true },
          { name: 'password', type: 'TEXT' },
          { name: 'timemodified', type: 'INTEGER' },
        ],
      },
    ],
  },
];
