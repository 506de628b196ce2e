/*
 * Checks for three kinds of activity that a sync which finds no work still counts as done, and
 * that work stored later makes a new one necessary. Each case brings its own check and sync, the
 * table that holds its work, and a function that turns a time in seconds into a row.
 */
import { expect, it } from 'vitest';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CORE_XAPI_SCHEMA, CORE_XAPI_STATEMENTS_TABLE } from '@/core/features/xapi/services/database';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonModAssignSync } from './assign/services/assign-sync';
import { ADDON_MOD_ASSIGN_SCHEMA, ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE } from './assign/services/database';
import { AddonModH5PActivitySync } from './h5pactivity/services/h5pactivity-sync';
import { ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE, ADDON_MOD_LESSON_SCHEMAS } from './lesson/services/database';
import { AddonModLessonSync } from './lesson/services/lesson-sync';

const ID = 7;

it.each<[string, () => Promise<boolean>, () => Promise<unknown>, string, (seconds: number) => SQLiteDBRecordValues]>([
  [
    'an assignment',
    () => AddonModAssignSync.isSyncNeeded(ID),
    () => AddonModAssignSync.syncAssign(ID),
    ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE,
    (timemodified) => ({ assignid: ID, userid: 1, timemodified }),
  ],
  [
    'a lesson',
    () => AddonModLessonSync.isSyncNeeded(ID),
    () => AddonModLessonSync.syncLesson(ID),
    ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
    (timemodified) => ({ lessonid: ID, retake: 0, pageid: 1, timemodified }),
  ],
  [
    'an H5P activity',
    () => AddonModH5PActivitySync.isSyncNeeded(ID),
    () => AddonModH5PActivitySync.syncActivity(ID),
    CORE_XAPI_STATEMENTS_TABLE,
    (seconds) => ({ contextid: ID, component: '', statements: '[]', timecreated: seconds * 1000 }),
  ],
])('%s without work counts as synced, until somebody works on it', async (_, isNeeded, sync, table, toRow) => {
  const schemas = [...COURSE_SCHEMAS, ADDON_MOD_ASSIGN_SCHEMA, ...ADDON_MOD_LESSON_SCHEMAS, CORE_XAPI_SCHEMA];
  const { site } = await useLoggedInSite('student', { schemas });
  await sync();
  expect(await isNeeded()).toBe(false);
  // The row has to be newer than the sync that has just run. Rounding up and adding one puts it
  // one to two seconds ahead: at 1000.3 seconds it gets 1002. The H5P case stores milliseconds and
  // makes that 1002000.
  await site.getDb().insertRecord(table, toRow(Math.ceil(Date.now() / 1000) + 1));
  expect(await isNeeded()).toBe(true);
});
