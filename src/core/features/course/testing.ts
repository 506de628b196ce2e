import { expect, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreCourseModulePrefetchHandlerBase } from './classes/module-prefetch-handler';
import { CoreCourse } from './services/course';
import {
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulePrefetchHandler,
} from './services/course-module-prefetch-delegate';
import { COURSE_SCHEMAS } from './services/database';
import type { CoreCourseModuleData } from './types';

/** A course of the demo site with activities of many types. */
export const BRIDGES = 2;

/** Creates a site with a logged-in user for the test, and the tables of this feature. */
export function useCourses(username?: string): Promise<{ demoSite: DemoSite; site: CoreSite }> {
  return useLoggedInSite(username, { schemas: COURSE_SCHEMAS });
}

/** Adds handlers, so that activities of their types can be downloaded. */
export async function addPrefetchHandlers(
  site: CoreSite,
  ...handlers: CoreCourseModulePrefetchHandler[]
): Promise<void> {
  CoreCourseModulePrefetchDelegate.initialize();
  handlers.forEach((handler) => CoreCourseModulePrefetchDelegate.registerHandler(handler));
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  await vi.waitFor(() => expect(CoreCourseModulePrefetchDelegate.hasHandler(handlers[0].modName, true)).toBe(true));
}

/** A handler with the default methods, some of which can be replaced. */
export function prefetchHandler(
  modName: string,
  more: Partial<CoreCourseModulePrefetchHandler> = {},
): CoreCourseModulePrefetchHandlerBase {
  return Object.assign(new CoreCourseModulePrefetchHandlerBase(), {
    name: modName,
    modName,
    component: `mod_${modName}`,
    ...more,
  });
}

export async function modulesOf(courseId: number, modname?: string): Promise<CoreCourseModuleData[]> {
  const modules = CoreCourse.getSectionsModules(await CoreCourse.getSections(courseId));
  return modname ? modules.filter((module) => module.modname === modname) : modules;
}
