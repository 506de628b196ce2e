import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { EDITOR_SITE_SCHEMA } from '@/core/features/editor/services/editor-offline-db';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MOD_ASSIGN_SCHEMA } from './services/database';

/** The course with assignments of every kind. Below are the course module ids of some of them. */
export const PRACTICE = 90;
export const Assignments = {
  TEXT: 9000,
  FILES: 9001,
  BOTH: 9002,
  TIMED: 9003,
  TEAM: 9004,
  BLIND: 9005,
  ATTEMPTS: 9006,
  ESSAY: 9007,
  SCALE: 9008,
  WORDS: 9009,
  WORKFLOW: 9014,
};

/** Gives the test a site with a student logged in, and the tables for assignments. */
export function useAssignments(username = 'aino'): Promise<{ demoSite: DemoSite; site: CoreSite }> {
  const schemas = [...COURSE_SCHEMAS, EDITOR_SITE_SCHEMA, USER_SITE_SCHEMA, ADDON_MOD_ASSIGN_SCHEMA];
  return useLoggedInSite(username, { schemas });
}
