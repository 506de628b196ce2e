/*
 * Checks when the grades handlers offer themselves and where they lead, for course tabs, user
 * profiles and links. Each test logs in first, because the handlers' answers depend on the user's
 * rights and the site's settings. Opening is replaced by spies, so the tests compare the arguments
 * that a handler passes on.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import { CoreUserHandlerContext } from '@/core/features/user/services/user-delegate';
import { CoreNavigatorService } from '@/core/services/navigator';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreGradesHelperProvider } from '../grades-helper';
import { CoreGradesCourseOptionHandler } from './course-option';
import { CoreGradesCourseParticipantsOptionHandler } from './course-participants-option';
import { CoreGradesOverviewLinkHandler } from './overview-link';
import { CoreGradesReportLinkHandler } from './report-link';
import { CoreGradesUserHandler } from './user';
import { CoreGradesUserLinkHandler } from './user-link';

const BRIDGES = 2;
const ADA = 3;
const MEI = 5;
const { ACCESS_DEFAULT, ACCESS_GUEST } = CoreCourseAccessDataType;
const { COURSE, SITE, USER_MENU } = CoreUserHandlerContext;

// The results are in the order of the handlers: own grades, then those of everybody. Navigation
// options can hide both tabs, and guest access hides them even where the options allow grades.
test.each([
  ['student', ACCESS_DEFAULT, undefined, [true, false]],
  ['teacher', ACCESS_DEFAULT, undefined, [false, true]],
  ['student', ACCESS_DEFAULT, { grades: false }, [false, false]],
  ['student', ACCESS_GUEST, { grades: true }, [false, false]],
])('a course shows a %s (%s, %j) the right tab', async (user, type, navOptions, expected) => {
  await useLoggedInSite(user);
  const handlers = [CoreGradesCourseOptionHandler, CoreGradesCourseParticipantsOptionHandler];
  expect(
    await Promise.all(handlers.map((handler) => handler.isEnabledForCourse(BRIDGES, { type }, navOptions))),
  ).toEqual(expected);
});

test('the download of a course does without grades for those who are in no group', async () => {
  const { demoSite } = await useLoggedInSite();
  const functionName = 'gradereport_user_get_grades_table';
  demoSite.failNext('notingroup', { functionName });
  // Has to resolve, as an error here would end the test. Only "notingroup" is swallowed; the next
  // code must come through.
  await CoreGradesCourseOptionHandler.prefetch({ id: BRIDGES } as never);
  // A second failure can reach the handler because prefetch doesn't use the cache.
  demoSite.failNext('accessexception', { functionName });
  await expect(CoreGradesCourseOptionHandler.prefetch({ id: BRIDGES } as never)).rejects.toThrow();
});

test('people find their own grades in the menu and the profile, and teachers those of others in a course', async () => {
  const { site } = await useLoggedInSite();
  const handler = CoreGradesUserHandler;
  const mei = { id: MEI, fullname: 'Mei' };
  // A function, since the same three contexts are asked again after the settings change.
  const contexts = () =>
    Promise.all([USER_MENU, SITE, COURSE].map((context) => handler.isEnabledForContext(context, BRIDGES)));
  expect(await contexts()).toEqual([true, true, true]);
  expect([
    await handler.isEnabledForUser({ id: ADA, fullname: '' }, SITE),
    await handler.isEnabledForUser(mei, SITE),
  ]).toEqual([true, false]);
  // A student gets no entry for somebody else, not even inside a course.
  expect(await handler.isEnabledForUser(mei, COURSE, BRIDGES)).toBe(false);

  // Copies the other settings, because setConfig replaces them all. Only the entry in the main
  // menu goes away; the profiles keep theirs.
  site.setConfig({ ...site.getStoredConfig(), tool_mobile_disabledfeatures: 'CoreMainMenuDelegate_CoreGrades' });
  expect(await contexts()).toEqual([false, true, true]);

  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  // In a course the action leads to that participant's grades. For the whole site it opens the
  // user's own grades page and doesn't use the id.
  handler.getDisplayData(mei, COURSE).action(new Event('click'), mei, COURSE, BRIDGES);
  handler.getDisplayData(mei, SITE).action(new Event('click'), mei, SITE);
  expect(navigate.mock.calls).toEqual([[`course/${BRIDGES}/participants/${MEI}/grades`], ['grades']]);
});

// The user comes from "userid" in one kind of link and from "user" in the other, and stays
// undefined if absent. The activity comes from the extra data, where the text "213" becomes a
// number.
test.each([
  ['/grade/report/user/index.php', { id: '2', userid: '5' }, [2, 5, undefined]],
  ['/grade/report/index.php', { id: '2' }, [2, undefined, 213], { cmid: '213' }],
  ['/course/user.php?id=2&mode=grade', { id: '2', user: '5' }, [2, 5, undefined]],
])('%s with %j opens grades', async (url, params: Record<string, string>, expected, data?: Record<string, string>) => {
  const { site } = await useLoggedInSite();
  const id = site.getId();
  // The two patterns share no address in this table, so the order of the handlers doesn't matter.
  const handler = [CoreGradesReportLinkHandler, CoreGradesUserLinkHandler].find((candidate) => candidate.handles(url))!;
  const goToGrades = vi.spyOn(TestBed.inject(CoreGradesHelperProvider), 'goToGrades').mockResolvedValue();
  expect(await handler.isEnabled(id, url, params)).toBe(true);
  await handler.getActions([id], url, params, undefined, data)[0].action(id);
  expect(goToGrades).toHaveBeenCalledWith(...expected, id);
});

// The overview address must not match the report pattern too, or two handlers would claim one
// link.
test('links to all grades open only where the site has such a page', async () => {
  const { site } = await useLoggedInSite();
  expect([
    CoreGradesOverviewLinkHandler.handles('/grade/report/overview/index.php'),
    CoreGradesReportLinkHandler.handles('/grade/report/overview/index.php'),
  ]).toEqual([true, false]);
  expect(await CoreGradesOverviewLinkHandler.isEnabled(site.getId())).toBe(true);
  // This address lacks "/grade/report/overview/", so the site has no such page to open.
  site.setConfig({ mygradesurl: 'https://grades.example' });
  expect(await CoreGradesOverviewLinkHandler.isEnabled(site.getId())).toBe(false);
});
