import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MOD_WORKSHOP_SCHEMA } from './services/database';

/** The course with workshops of every kind, and their course modules by what is special about them. */
export const PRACTICE = 90;
export const Workshops = {
  SETUP: 9160,
  SUBMISSION: 9161,
  POINTS: 9162,
  COMMENTS: 9163,
  YES_NO: 9164,
  RUBRIC: 9165,
  EVALUATION: 9166,
  CLOSED: 9167,
  UNKNOWN: 9168,
  FILES: 9169,
};

/** Gives the test a site with somebody of the class logged in, and the tables for workshops. */
export function useWorkshops(username = 'aino'): Promise<{ demoSite: DemoSite; site: CoreSite }> {
  return useLoggedInSite(username, { schemas: [...COURSE_SCHEMAS, USER_SITE_SCHEMA, ADDON_MOD_WORKSHOP_SCHEMA] });
}
