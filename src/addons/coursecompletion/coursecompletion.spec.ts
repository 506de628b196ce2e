import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import type { CoreCourseModuleCompletionData } from '@/core/features/course/types';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import {
  AddonCourseCompletion,
  AddonCourseCompletionProvider,
  type AddonCourseCompletionCourseCompletionCriterion,
} from './services/coursecompletion';
import { AddonCourseCompletionCourseOptionHandler } from './services/handlers/course-option';
import { AddonCourseCompletionStatusLinkHandler } from './services/handlers/status-link';

const BRIDGES = 2;
const MOUNTAINS = 3;
const NIGHT = 5;
const COURSE_GUIDE = 203;
const ADA = 3;
const TEACHER = 4;
const MEI = 5;
const STATUS = 'core_completion_get_course_completion_status';
const asked = ({ received }: DemoSite): number => received.filter(({ name }) => name === STATUS).length;

const criterion = (
  type: number,
  complete: boolean,
  timecompleted = 0,
): AddonCourseCompletionCourseCompletionCriterion => ({
  type,
  complete,
  timecompleted,
  details: { type: '', criteria: '', requirement: '', status: '' },
});
const status = (...completions: AddonCourseCompletionCourseCompletionCriterion[]) => ({
  completed: false,
  aggregation: 1,
  completions,
});

test.each([
  ['notyetstarted', status(criterion(4, false))],
  ['inprogress', status(criterion(4, false, 5))],
  ['inprogress', status(criterion(4, false), criterion(4, true))],
  ['completed', { ...status(), completed: true }],
])('says %s', (text, completion) => {
  expect(AddonCourseCompletion.getCompletedStatusText(completion)).toBe(`addon.coursecompletion.${text}`);
});

test.each([
  [true, ADA, status(criterion(1, false))],
  [false, ADA, status(criterion(1, false), criterion(1, true))],
  [false, ADA, status(criterion(4, false))],
  [false, MEI, status(criterion(1, false))],
])('lets people complete only their own course, once (%s)', async (expected, userId, completion) => {
  await useLoggedInSite();
  expect(AddonCourseCompletion.canMarkSelfCompleted(userId, completion)).toBe(expected);
});

test('remembers that somebody is no student of the course, until told to ask again', async () => {
  const { demoSite } = await useLoggedInSite('teacher');
  const read = () => AddonCourseCompletion.getCompletion(BRIDGES);
  for (const count of [1, 1]) {
    await expect(read()).rejects.toMatchObject({ errorcode: 'notenroled' });
    expect(asked(demoSite)).toBe(count);
  }
  await AddonCourseCompletion.invalidateCourseCompletion(BRIDGES);
  await expect(read()).rejects.toThrow();
  expect(asked(demoSite)).toBe(2);
  // a failure must not stop the download of the course
  await AddonCourseCompletionCourseOptionHandler.prefetch({ id: BRIDGES } as never);
});

test('finds out whether the completion of somebody can be seen, in the account that is asked for', async () => {
  const { demoSite, site } = await useLoggedInSite('teacher');
  const isEnabled = (userId?: number, siteId?: string) =>
    AddonCourseCompletion.isPluginViewEnabledForUser(BRIDGES, userId, siteId);
  expect([await isEnabled(), asked(demoSite), await isEnabled(MEI), await isEnabled(TEACHER), asked(demoSite)]).toEqual(
    [true, 0, true, true, 1],
  );

  await logIn(demoSite, 'lena');
  expect([await isEnabled(MEI), await isEnabled(MEI, site.getId())]).toEqual([false, true]);
  const url = `/blocks/completionstatus/details.php?course=${BRIDGES}&user=${MEI}`;
  const params = { course: String(BRIDGES), user: String(MEI) };
  expect([
    AddonCourseCompletionStatusLinkHandler.handles(url),
    await AddonCourseCompletionStatusLinkHandler.isEnabled(site.getId(), url, params),
  ]).toEqual([true, true]);

  await AddonCourseCompletion.invalidateCourseCompletion(BRIDGES, MEI, site.getId());
  playConnection('none');
  demoSite.offline = true;
  expect(await isEnabled(MEI, site.getId())).toBe(true); // the stored answer is used
});

test.each([
  [BRIDGES, CoreCourseAccessDataType.ACCESS_DEFAULT, true],
  [BRIDGES, CoreCourseAccessDataType.ACCESS_GUEST, false],
  [NIGHT, CoreCourseAccessDataType.ACCESS_DEFAULT, false],
])('course %i, %s: a tab is %s', async (courseId, type, expected) => {
  const { demoSite } = await useLoggedInSite();
  demoSite.courses
    .find(({ id }) => id === NIGHT)!
    .sections.forEach((section) => section.modules.forEach((module) => delete module.completion));
  expect(await AddonCourseCompletionCourseOptionHandler.isEnabledForCourse(courseId, { type })).toBe(expected);
});

async function openReport(username: string, params: object): Promise<{ demoSite: DemoSite; element: HTMLElement }> {
  const demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  const app = usePages([
    {
      path: 'coursecompletion',
      loadChildren: async () => (await import('./coursecompletion-lazy.module')).AddonCourseCompletionLazyModule,
    },
  ]);
  await initializeDatabases();
  await logIn(demoSite, username);
  await CoreNavigator.navigate('/coursecompletion', { params: { ...params } });
  return { demoSite, element: app.nativeElement as HTMLElement };
}

test('a student sees what is done and completes the course', async () => {
  const { element, demoSite } = await openReport('student', { courseId: MOUNTAINS });
  await vi.waitFor(() =>
    expect(element.textContent).toMatch(/Ada Marsh.*In progress|Ada Marsh.*Not yet started.*Any one/s),
  );
  const button = [...element.querySelectorAll('ion-button')].find(({ textContent }) =>
    textContent.includes('Mark the course'),
  )!;
  button.click();
  // a second tap must not send it again
  button.click();
  await vi.waitFor(() => expect(element.querySelector('dd')?.textContent).toBe('Completed'));
  expect(demoSite.received.filter(({ name }) => name === 'core_completion_mark_course_self_completed')).toHaveLength(1);
  expect(element.textContent).not.toContain('Mark the course');
});

test('who opens the report right after he has marked something finds it there', async () => {
  const { element } = await openReport('student', { courseId: BRIDGES });
  const guide = (): string | null | undefined =>
    [...element.querySelectorAll('ion-item')].find(({ textContent }) => textContent.includes('Course guide'))
      ?.textContent;
  await vi.waitFor(() => expect(guide()).toContain('Yes'));
  await CoreSites.getRequiredCurrentSite().write('core_completion_update_activity_completion_status_manually', {
    cmid: COURSE_GUIDE,
    completed: 0,
  });
  const completion = { cmid: COURSE_GUIDE, courseId: BRIDGES } as CoreCourseModuleCompletionData;
  Zone.run(() => CoreEvents.trigger(CoreEvents.MANUAL_COMPLETION_CHANGED, { completion }));
  await vi.waitFor(() => expect(guide()).toContain('No'));
});

test('an answer that comes late is not taken for the report that was opened since', async () => {
  const { element } = await openReport('teacher', { courseId: BRIDGES, userId: ADA });
  const shown = () => element.querySelector('dd')?.textContent;
  const before = await vi.waitUntil(shown);
  const late = Promise.withResolvers<ReturnType<typeof status>>();
  const read = vi
    .spyOn(TestBed.inject(AddonCourseCompletionProvider), 'getCompletion')
    .mockReturnValueOnce(late.promise);
  await CoreNavigator.navigate('/coursecompletion', { params: { courseId: BRIDGES, userId: MEI } });
  await vi.waitFor(() => expect(read).toHaveBeenCalled());
  await CoreNavigator.navigate('/coursecompletion', { params: { courseId: BRIDGES, userId: ADA } });
  await vi.waitFor(() => expect(shown()).toBe(before));
  late.resolve({ ...status(), completed: true });
  await CoreUtils.wait(50);
  expect(shown()).toBe(before);
});

test('says when somebody is not tracked', async () => {
  const { element } = await openReport('teacher', { courseId: BRIDGES });
  await vi.waitFor(() => expect(element.textContent).toMatch(/Tomás Ribeiro\s*Completion is not tracked/));
});
