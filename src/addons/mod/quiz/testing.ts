import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { QUESTION_SCHEMA } from '@/core/features/question/services/database';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MOD_QUIZ_SCHEMAS } from './services/database';

/** The course with quizzes of every kind, and some of them by the ids of their course modules. */
export const PRACTICE = 90;
export const Quizzes = {
  SEVERAL_PAGES: 9081,
  FORWARD: 9082,
  OFFLINE: 9083,
  TIMED: 9085,
  PASSWORD: 9086,
  EVERY_TYPE: 9088,
};

export const QUIZ_TEST_SCHEMAS = [...COURSE_SCHEMAS, QUESTION_SCHEMA, ...ADDON_MOD_QUIZ_SCHEMAS];

/** Gives the test a site with a student logged in, and the tables for quizzes. */
export function useQuizzes(username = 'aino'): Promise<{ demoSite: DemoSite; site: CoreSite }> {
  return useLoggedInSite(username, { schemas: QUIZ_TEST_SCHEMAS });
}
