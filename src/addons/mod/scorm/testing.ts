import { TestBed } from '@angular/core/testing';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreCourseModulePrefetchDelegateService } from '@/core/features/course/services/course-module-prefetch-delegate';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MOD_SCORM_SCHEMA } from './services/database';
import { AddonModScorm } from './services/scorm';
import type { AddonModScormRecord } from './types';

/** The course with packages of every kind, and some of them by the ids of their course modules. */
export const PRACTICE = 90;
export const Packages = {
  QUESTIONS: 9280,
  WALK: 9281,
  LEADS_ON: 9282,
  TWICE: 9283,
  NOT_OPEN: 9284,
  AT_ONCE: 9286,
  OTHER_STANDARD: 9287,
  WINDOW: 9290,
};

/** Gives the test a site with a student logged in, and the tables for packages. */
export async function usePackages(): Promise<{ demoSite: DemoSite; site: CoreSite }> {
  const { demoSite, site } = await useLoggedInSite('aino', { schemas: [...COURSE_SCHEMAS, ADDON_MOD_SCORM_SCHEMA] });
  TestBed.inject(CoreCourseModulePrefetchDelegateService).initialize();
  return { demoSite, site };
}

export const moduleUrl = (demoSite: DemoSite, cmId: number): string => `${demoSite.url}/mod/scorm/view.php?id=${cmId}`;

export function getPackage(demoSite: DemoSite, cmId: number): Promise<AddonModScormRecord> {
  return AddonModScorm.getScorm(PRACTICE, cmId, { moduleUrl: moduleUrl(demoSite, cmId) });
}
