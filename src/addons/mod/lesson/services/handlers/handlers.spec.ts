/*
 * Checks what the link and push handlers of the lesson do with typical input. Each test starts
 * from a fresh demo site with a teacher logged in, calls a handler directly, and compares the
 * navigation it asks for. Navigation is replaced by spies, so no page is opened; the rest of the
 * code runs against the demo site.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { CoreNavigatorService } from '@/core/services/navigator';
import { logIn } from '@/testing/demo-site';
import type { CoreSite } from '@/core/classes/site/site';
import type { DemoSite } from '../../../../../../demo-site/site';
import { Lessons, lessonOnSite, PRACTICE, useLessons } from '../../testing';
import { AddonModLesson } from '../lesson';
import { AddonModLessonGradeLinkHandler } from './grade-link';
import { AddonModLessonIndexLinkHandler } from './index-link';
import { AddonModLessonPushClickHandler } from './push-click';
import { AddonModLessonReportLinkHandler } from './report-link';

/**
 * Replaced before each test, so no test sees the state left by another.
 */
let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLessons('teacher'));
});

/**
 * Call this inside a test and before the handler runs: the injected services exist only once the
 * setup is done, and a call made earlier would go to the real method.
 */
const spies = () => ({
  navigate: vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true),
  openModule: vi
    .spyOn(TestBed.inject(CoreCourseHelperProvider), 'navigateToModule')
    .mockResolvedValue(undefined as never),
});
const id = Lessons.EVERY_TYPE;
const path = `mod_lesson/${PRACTICE}/${id}`;

// Each row holds the link's parameters, the path that should open, and the navigation parameters
// that must be among those sent. A link without an action counts as a report, numbers in the link
// arrive as strings and leave as numbers, and a missing try gives retake 0. The unknown action
// must open nothing.
it.each([
  [{}, path, { action: 'report', group: undefined }],
  [{ action: 'reportoverview', group: '5' }, path, { action: 'report', group: 5 }],
  [{ action: 'reportdetail', userid: '9' }, `${path}/user-retake/9`, { retake: 0 }],
  [{ action: 'reportdetail', userid: '9', try: '2' }, `${path}/user-retake/9`, { retake: 2 }],
  [{ action: 'other' }, undefined, {}],
])('a link to a report with %o opens %s', async (params, opened, navParams) => {
  const { navigate } = spies();
  const [{ action }] = AddonModLessonReportLinkHandler.getActions([], '', { id: String(id), ...params });
  await action!(site.getId());
  // Comparing the whole list of calls also catches a second navigation, and an empty list proves
  // that none took place.
  expect(navigate.mock.calls).toEqual(
    opened ? [[opened, { params: expect.objectContaining(navParams), siteId: site.getId() }]] : [],
  );
});

it('a report of nobody is for the browser', () => {
  // Only the action and the user differ between the cases, so the result hangs on them: a detailed
  // report needs a userid, and a link with no action is accepted without one.
  const isEnabled = (params: object): boolean =>
    AddonModLessonReportLinkHandler.isEnabled('', '', { id: '1', ...params });
  expect([
    isEnabled({ action: 'reportdetail' }),
    isEnabled({ action: 'reportdetail', userid: '9' }),
    isEnabled({}),
  ]).toEqual([false, true, true]);
});

it("a link to somebody's grade opens the report for teachers, and the lesson for others", async () => {
  const { navigate, openModule } = spies();
  const url = `/mod/lesson/grade.php?id=${id}&userid=9`;
  await AddonModLessonGradeLinkHandler.goToReview(url, { id: String(id), userid: '9' }, undefined, site.getId());
  expect(navigate.mock.calls).toEqual([[`${path}/user-retake/9`, { siteId: site.getId() }]]);

  // The same link is followed again by a student. Since openModule must have been called exactly
  // once in the whole test, this also shows that the teacher's link didn't open the lesson.
  site = await logIn(demoSite, 'aino');
  await AddonModLessonGradeLinkHandler.goToReview(url, { id: String(id), userid: '9' }, undefined, site.getId());
  expect(openModule).toHaveBeenCalledExactlyOnceWith(
    id,
    expect.objectContaining({ courseId: PRACTICE, siteId: site.getId() }),
  );
});

it('a link can bring the password', async () => {
  const { openModule } = spies();
  const params = { id: String(Lessons.PASSWORD), userpassword: 'keystone' };
  const [{ action }] = await AddonModLessonIndexLinkHandler.getActions([], '', params);
  await action!(site.getId());
  // The password must have been stored under the lesson's instance id, whereas the link and the
  // navigation use the course module id.
  expect(await AddonModLesson.getStoredPassword(lessonOnSite(demoSite, Lessons.PASSWORD).id)).toBe('keystone');
  expect(openModule).toHaveBeenCalledExactlyOnceWith(Lessons.PASSWORD, expect.objectContaining({ courseId: PRACTICE }));
});

it('a notification of a graded essay is for this handler', async () => {
  const notification = {
    notif: 1,
    kestrocomponent: 'mod_lesson',
    name: 'graded_essay',
    customdata: { cmid: String(id) },
    courseid: PRACTICE,
    site: site.getId(),
  };
  // The first case is the notification unchanged, and each of the others spoils one property: the
  // name, the custom data without a cmid, or the notif flag. Only the first may be handled.
  const handled = [{}, { name: 'other' }, { customdata: {} }, { notif: 0 }].map((more) =>
    AddonModLessonPushClickHandler.handles({ ...notification, ...more }),
  );
  expect(await Promise.all(handled)).toEqual([true, false, false, false]);
});
