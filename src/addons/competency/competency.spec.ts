/*
 * Runs the services and handlers of the feature against a demo site that records the requests it
 * receives. Each test first logs in as a student or a teacher, then checks results, requests or
 * both. The two tables at the end cover links and taps on notifications; there a spy takes the
 * place of navigation, so only the target counts and no page is opened.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreUserHandlerContext } from '@/core/features/user/services/user-delegate';
import { CoreNavigatorService } from '@/core/services/navigator';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { AddonCompetencyPlansSource } from './classes/plans-source';
import { AddonCompetency } from './services/competency';
import { AddonCompetencyHelper } from './services/competency-helper';
import { AddonCompetencyCompetencyLinkHandler } from './services/handlers/competency-link';
import { AddonCompetencyCourseOptionHandler } from './services/handlers/course-option';
import { AddonCompetencyPlanLinkHandler } from './services/handlers/plan-link';
import { AddonCompetencyPlansLinkHandler } from './services/handlers/plans-link';
import { AddonCompetencyPushClickHandler } from './services/handlers/push-click';
import { AddonCompetencyUserHandler } from './services/handlers/user';
import { AddonCompetencyUserCompetencyLinkHandler } from './services/handlers/user-competency-link';

/**
 * Ids on the demo site: courses, people, plans and a competency. Numbers repeat across kinds, so 3
 * is a course as well as a person, and the names keep them apart.
 */
const BRIDGES = 2;
const MOUNTAINS = 3;
const NIGHT = 5;
const ADA = 3;
const MEI = 5;
const SAMUEL = 6;
const PLAN = 1;
const COMPLETED_PLAN = 2;
const FORCES = 11;
const { ACCESS_DEFAULT, ACCESS_GUEST } = CoreCourseAccessDataType;
const { COURSE, SITE, USER_MENU } = CoreUserHandlerContext;

const useSite = (user = 'student') => useLoggedInSite(user, { schemas: [USER_SITE_SCHEMA] });
/**
 * Functions of tool_mobile count only when they came inside a batch. The numbers of requests
 * expected below depend on this.
 */
const names = ({ received }: DemoSite): string[] =>
  received.filter(({ batched, name }) => batched || !name.startsWith('tool_mobile')).map(({ name }) => name);

test("reads the competencies of a course once for the user, and once more for each of somebody else's", async () => {
  const { demoSite } = await useSite('teacher');
  // The course has four competencies, and the teacher has no rating in any of them.
  expect(
    (await AddonCompetency.getCourseCompetencies(BRIDGES)).competencies.map(
      ({ usercompetencycourse }) => usercompetencycourse,
    ),
  ).toEqual(Array(4).fill(undefined));
  // Both run at once on purpose of the next checks: they share the list of the course, and the
  // ratings of one must not end up in the result of the other.
  const [ofMei, own] = await Promise.all([
    AddonCompetency.getCourseCompetencies(BRIDGES, MEI),
    AddonCompetency.getCourseCompetencies(BRIDGES),
  ]);
  expect(ofMei.competencies.map(({ usercompetencycourse }) => usercompetencycourse?.gradename)).toEqual([
    'Could teach it',
    'Competent',
    'Not yet',
    '',
  ]);
  // 5 is one request for the list of the course, which was already stored, and four for Mei's
  // ratings, one for each competency. The teacher's own list costs nothing more.
  expect([own.competencies[0].usercompetencycourse, names(demoSite).length]).toEqual([undefined, 5]);

  // Drops the list of the course along with Mei's ratings, so the next read needs all five
  // requests again and the total goes from 5 to 10.
  await AddonCompetency.invalidateCourseCompetencies(BRIDGES, MEI);
  await AddonCompetency.getCourseCompetencies(BRIDGES, MEI);
  expect(names(demoSite).length).toBe(10);
});

test('tells the site what was looked at, as it is called there', async () => {
  const { demoSite } = await useSite();
  await AddonCompetency.logCompetencyInPlanView(PLAN, FORCES, 1, 'Name');
  await AddonCompetency.logCompetencyInPlanView(COMPLETED_PLAN, FORCES, 2, 'Name');
  // The completed plan is reported through a function of its own. No user is passed above, so the
  // 3 in the parameters is the student who is logged in. Numbers arrive as text.
  expect(
    demoSite.received.filter(({ name }) => name.startsWith('core_')).map(({ name, params }) => [name, params]),
  ).toEqual([
    ['core_competency_user_competency_viewed_in_plan', { planid: '1', competencyid: '11', userid: '3' }],
    ['core_competency_user_competency_plan_viewed', { planid: '2', competencyid: '11', userid: '3' }],
  ]);
});

test('lists plans with their status', async () => {
  await useSite();
  const source = new AddonCompetencyPlansSource();
  await source.load();
  // There are no items before load has finished. Only the active and the complete plan have a
  // colour of their own; the other three fall back to 'warning'.
  expect(source.getItems()!.map(({ statusname, statuscolor }) => `${statusname} ${statuscolor}`)).toEqual([
    'Active success',
    'Complete danger',
    'Draft warning',
    'Waiting for review warning',
    'In review warning',
  ]);
  expect([
    source.getItemPath(source.getItems()![0]),
    AddonCompetencyPlansSource.getSourceId(0),
    AddonCompetencyPlansSource.getSourceId(7),
  ]).toEqual(['1/competencies', 'current-user', '7']);
  // A status without a name is shown as its number. There is no profile for Ada, as she is the one
  // logged in, and the sources take a missing profile to mean the user's own data.
  expect([
    AddonCompetencyHelper.getPlanStatusName(7),
    AddonCompetencyHelper.getCompetencyStatusName(5),
    await AddonCompetencyHelper.getProfile(ADA),
  ]).toEqual(['7', '5', undefined]);
});

test('shows a tab to those who learn', async () => {
  const { demoSite } = await useSite();
  // Bound, because the method would lose its object when called through a variable.
  const isEnabled = AddonCompetencyCourseOptionHandler.isEnabledForCourse.bind(AddonCompetencyCourseOptionHandler);
  // The entries are evaluated in order, so the empty list proves that the first two answers came
  // without asking the site: guests are refused, and so is a course already known to have no
  // competencies. The last call gets no such hint.
  expect([
    await isEnabled(BRIDGES, { type: ACCESS_GUEST }, { competencies: true }),
    await isEnabled(BRIDGES, { type: ACCESS_DEFAULT }, { competencies: false }),
    names(demoSite),
    await isEnabled(BRIDGES, { type: ACCESS_DEFAULT }),
  ]).toEqual([false, false, [], true]);
  // Has no result to compare; it only must not fail. The course needs no more than its id here.
  await AddonCompetencyCourseOptionHandler.prefetch({ id: BRIDGES } as never);

  await logIn(demoSite, 'teacher');
  // The same course that gave the student a tab gives the teacher none.
  expect(await isEnabled(BRIDGES, { type: ACCESS_DEFAULT })).toBe(false);
});

test('shows plans to those who have some, and ratings to teachers', async () => {
  const { site } = await useSite('teacher');
  const handler = AddonCompetencyUserHandler;
  const person = (id: number) => ({ id, fullname: '' });
  // In the context of the site it matters whether the person has plans, which Mei has and Samuel
  // has not. Within a course the answer depends on the course, so Mei counts in one and not in the
  // other.
  expect([
    await handler.isEnabledForUser(person(MEI), SITE),
    await handler.isEnabledForUser(person(SAMUEL), SITE),
    await handler.isEnabledForUser(person(MEI), COURSE, BRIDGES),
    await handler.isEnabledForUser(person(MEI), COURSE, NIGHT),
  ]).toEqual([true, false, true, false]);

  // The stored settings are spread first, so that nothing but the list of disabled features
  // changes.
  site.setConfig({
    ...site.getStoredConfig(),
    tool_mobile_disabledfeatures: 'CoreMainMenuDelegate_AddonCompetency,CoreUserDelegate_AddonCompetency',
  });
  // The entry in the user menu goes away, while the context of the site stays enabled and the
  // feature as a whole doesn't count as disabled.
  expect([
    await handler.isEnabledForContext(USER_MENU),
    await handler.isEnabledForContext(SITE),
    await AddonCompetency.allCompetenciesDisabled(),
  ]).toEqual([false, true, false]);
});

const LP = '/admin/tool/lp/';
// The same link leads to the course when one is known, here 3, and to the plan otherwise. A row
// without a target stands for a link that lacks its ids. Handlers are given as functions, so that
// building the table and its titles doesn't touch them.
test.each([
  [
    () => AddonCompetencyCompetencyLinkHandler,
    `${LP}user_competency_in_plan.php`,
    { planid: '5', userid: '8', competencyid: '9' },
    MOUNTAINS,
    ['course/3/competencies', 8],
  ],
  [
    () => AddonCompetencyCompetencyLinkHandler,
    `${LP}user_competency_in_plan.php`,
    { planid: '5', userid: '8', competencyid: '9' },
    undefined,
    ['learning-plans/5/competencies', 8],
  ],
  [() => AddonCompetencyCompetencyLinkHandler, `${LP}user_competency_in_course.php`, {}, undefined, undefined],
  [
    () => AddonCompetencyPlanLinkHandler,
    `${LP}plan.php?id=5`,
    { id: '5' },
    undefined,
    ['learning-plans/5/competencies', undefined],
  ],
  [() => AddonCompetencyPlansLinkHandler, `${LP}plans.php?userid=8`, { userid: '8' }, undefined, ['learning-plans', 8]],
  [
    () => AddonCompetencyUserCompetencyLinkHandler,
    `${LP}user_competency.php?id=9`,
    { id: '9' },
    undefined,
    ['learning-plans/0/competencies/9/summary', undefined],
  ],
])('%s follows %s %j from course %s', async (getHandler, url, params: Record<string, string>, courseId, expected) => {
  const handler = getHandler();
  const { site } = await useSite();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  expect([handler.handles(url), await handler.isEnabled(site.getId())]).toEqual([true, true]);
  // The ids are taken from the parameters and not from the address, which is why some rows have an
  // address without a query.
  await handler.getActions([site.getId()], url, params, courseId)[0].action(site.getId());
  // With no target expected, the action has to end without navigating at all.
  expect(navigate.mock.calls.map(([path, options]) => [path, options?.params?.['userId']])).toEqual(
    expected ? [expected] : [],
  );
});

const COMMENT = { notif: 1, kestrocomponent: 'kestro', name: 'competencyusercompcomment' };
const IN_PLAN = `${LP}user_competency_in_plan.php?planid=5&userid=8&competencyid=9`;
// Unlike in the table above, the ids have to be read from the address in the notification. Course
// 3 leads into the course, while course 1 is treated like none and leads to the plan. A link to a
// competency in a course, without a course in the notification itself, ends at the list of plans
// of user 8.
test.each([
  [{ ...COMMENT, contexturl: IN_PLAN, course: 3 }, 'course/3/competencies/9', 8],
  [{ ...COMMENT, contexturl: IN_PLAN }, 'learning-plans/5/competencies/9', 8],
  [{ ...COMMENT, contexturl: IN_PLAN, course: 1 }, 'learning-plans/5/competencies/9', 8],
  [
    { ...COMMENT, contexturl: `${LP}user_competency_in_course.php?courseid=3&userid=8&competencyid=9` },
    'learning-plans',
    8,
  ],
  [
    { ...COMMENT, name: 'competencyplancomment', contexturl: `${LP}plan.php?id=5` },
    'learning-plans/5/competencies',
    undefined,
  ],
])('a tap on %j leads to %s', async (payload, path, userId) => {
  const { site } = await useSite();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  // The id of the site is known only after logging in, so it can't be part of the table.
  const notification = { ...payload, site: site.getId() };
  // The second call differs in the component alone, so the name of a notification is not enough to
  // be handled.
  expect([
    await AddonCompetencyPushClickHandler.handles(notification),
    await AddonCompetencyPushClickHandler.handles({ ...notification, kestrocomponent: 'mod_quiz' }),
  ]).toEqual([true, false]);
  await AddonCompetencyPushClickHandler.handleClick(notification);
  expect(navigate).toHaveBeenCalledExactlyOnceWith(path, { siteId: site.getId(), params: { userId } });
});
