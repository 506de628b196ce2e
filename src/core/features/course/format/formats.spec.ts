/*
 * Tests the handlers of the course formats through their delegate, the way the app reaches them.
 * Each test starts with all four handlers registered and a login event, and waits until the
 * delegate knows them. The cases cover which section counts as current in a weeks course, and what
 * a course of one activity shows.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreEvents } from '@/core/singletons/events';
import { CoreCourseFormatDelegate } from '../services/course-format-delegate';
import { useCourses } from '../testing';
import type { CoreCourseAnyCourse, CoreCourseModuleData, CoreCourseSection } from '../types';
import { CoreCourseFormatSingleActivityHandler } from './singleactivity/singleactivity-handler';
import { CoreCourseFormatSocialHandler } from './social/social-handler';
import { CoreCourseFormatTopicsHandler } from './topics/topics-handler';
import { CoreCourseFormatWeeksHandler } from './weeks/weeks-handler';

const START = 1700000000;
const ALL = { id: -2, name: 'All', modules: [] } as object as CoreCourseSection;
/**
 * Ids are 10 higher than section numbers, so a handler that mixes up the two would fail.
 */
const section = (number: number): CoreCourseSection => ({
  id: number + 10,
  section: number,
  name: String(number),
  summary: '',
  modules: [],
});
/**
 * The entry for all sections comes first, so section number n is at index n + 1.
 */
const SECTIONS = [ALL, section(0), section(1), section(2)];
const course = (more: Partial<CoreCourseAnyCourse>): CoreCourseAnyCourse => ({
  id: 5,
  fullname: 'Arches',
  marker: 0,
  ...more,
});

beforeEach(async () => {
  const { site } = await useCourses();
  [
    CoreCourseFormatSingleActivityHandler,
    CoreCourseFormatSocialHandler,
    CoreCourseFormatTopicsHandler,
    CoreCourseFormatWeeksHandler,
  ].forEach((handler) => CoreCourseFormatDelegate.registerHandler(handler));
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  // Handlers become available some time after the login event. Without this wait, a test could
  // still get the default behaviour.
  await vi.waitFor(() => expect(CoreCourseFormatDelegate.getHandlerName('weeks')).toBe('CoreCourseFormatWeeks'));
});

// The last value is an index into `SECTIONS`. Week 1 (index 2) begins 7200 seconds after the start
// date, and week 2 (index 3) exactly 604800 seconds, or seven days, later. Before the first week
// and after the end date, the entry for all sections is expected.
test.each([
  [START - 1, {}, 0],
  [START + 7199, {}, 0],
  [START + 7200, {}, 2],
  [START + 7200 + 604800, {}, 3],
  [START + 7200 + 604800, { enddate: START + 100 }, 0],
])('weeks at %i with %o: entry %i', async (now, dates, index) => {
  // Only `Date` is faked, in milliseconds, so real timers still run for the awaited code.
  vi.useFakeTimers({ toFake: ['Date'], now: now * 1000 });
  const current = await CoreCourseFormatDelegate.getCurrentSection(
    course({ format: 'weeks', startdate: START, ...dates }),
    SECTIONS,
  );
  vi.useRealTimers();
  expect(current).toEqual({ section: SECTIONS[index], forceSelected: false });
});

test('a course of one activity is called like it, and leaves the screen to it', async () => {
  const single = course({ format: 'social' });
  const [, general] = SECTIONS;
  const full = [{ ...general, modules: [{ name: 'Forum', modname: 'forum' } as CoreCourseModuleData] }];
  // Without sections, or with a first section that has no activities, the title falls back to the
  // full name of the course.
  expect(
    [undefined, [general], full].map((sections) => CoreCourseFormatDelegate.getCourseTitle(single, sections)),
  ).toEqual(['Arches', 'Arches', 'Forum']);
  expect([
    CoreCourseFormatDelegate.canViewAllSections(single),
    CoreCourseFormatDelegate.displayCourseIndex(single),
  ]).toEqual([false, false]);
  expect(await CoreCourseFormatDelegate.shouldRefreshWhenCompletionChanges(single)).toBe(false);
  expect(await CoreCourseFormatDelegate.getCourseFormatComponent(single)).toBeDefined();
  expect(await CoreCourseFormatDelegate.getCourseFormatComponent(course({ format: 'topics' }))).toBeUndefined();
});
