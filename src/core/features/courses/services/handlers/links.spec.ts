/*
 * Checks where course links and notifications lead, using a logged-in demo site and navigation
 * methods that merely record their calls. Before each test the link handlers are registered and
 * the spies set, after which follow() finds the action for a link through the delegate and runs
 * it. Tests that open courses also replace the access checks, and the values mocked at that moment
 * decide which way the course handler takes. The push handlers are called directly, without a
 * delegate.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseProvider } from '@/core/features/course/services/course';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { CoreNavigatorService } from '@/core/services/navigator';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { CoreCoursesCourseLinkHandler } from './course-link';
import { CoreCoursesIndexLinkHandler } from './courses-index-link';
import { CoreCoursesEnrolPushClickHandler } from './enrol-push-click';
import { CoreCoursesMyCoursesLinkHandler } from './my-courses-link';
import { CoreCoursesRequestPushClickHandler } from './request-push-click';

let demoSite: DemoSite, site: CoreSite, navigate: ReturnType<typeof vi.spyOn>, helper: CoreCourseHelperProvider;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
  // follow() gets its actions from the delegate, so the handlers must be registered before a test
  // follows a link.
  for (const handler of [CoreCoursesCourseLinkHandler, CoreCoursesIndexLinkHandler, CoreCoursesMyCoursesLinkHandler]) {
    CoreContentLinksDelegate.registerHandler(handler);
  }
  navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  // Links to the user's courses on the current site use this method and not navigateToSitePath, so
  // it is replaced too, but its calls aren't checked.
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigate').mockResolvedValue(true);
  helper = TestBed.inject(CoreCourseHelperProvider);
});

/**
 * Runs just the first action found and tells whether there was one. The path is added to the URL
 * of the site from beforeEach, even if another account has logged in since.
 */
async function follow(path: string, siteId = site.getId()): Promise<boolean> {
  const [action] = await CoreContentLinksDelegate.getActionsFor(site.getURL() + path);
  await action?.action(siteId);
  return !!action;
}

// The cases cover the order of preference: a section parameter beats the anchor, a section id
// makes the section anchor be ignored, and section 0 is kept rather than taken for missing.
test.each([
  ['#section-3', { sectionNumber: 3 }],
  ['&section=2#section-3', { sectionNumber: 2 }],
  ['&sectionid=77#section-3', { sectionId: 77 }],
  ['&sectionid=77&section=2', { sectionId: 77, sectionNumber: 2 }],
  ['#inst12', { blockInstanceId: 12 }],
  ['&section=0', { sectionNumber: 0 }],
  ['', {}],
])('a link to a course with "%s" opens that place', async (rest, params) => {
  vi.spyOn(helper, 'userHasAccessToCourse').mockResolvedValue(true);
  const guest = vi.spyOn(helper, 'courseUsesGuestAccessInfo').mockResolvedValue({ guestAccess: false });
  const open = vi.spyOn(helper, 'openCourse').mockResolvedValue();
  const course = expect.objectContaining({ id: 2 }) as object;
  await follow(`/course/view.php?id=2${rest}`);
  expect(open).toHaveBeenCalledWith(course, { params: { ...params, isGuest: false } });

  // Access is still granted here, so guest access alone is what turns the same link towards the
  // summary.
  guest.mockResolvedValue({ guestAccess: true });
  await follow(`/course/view.php?id=2${rest}`);
  expect(navigate).toHaveBeenCalledWith('/course/2/summary', { params: { ...params, isGuest: true } });

  // Once the course counts as the one on screen, its tab is selected directly. The parameters lack
  // isGuest here because actionOpen, which adds it, isn't reached.
  const courses = TestBed.inject(CoreCourseProvider);
  const select = vi.spyOn(courses, 'selectCourseTab').mockReturnValue();
  vi.spyOn(courses, 'currentViewIsCourse').mockReturnValue(true);
  await follow(`/course/view.php?id=2${rest}`);
  expect(select).toHaveBeenCalledWith('', params);
});

test('a link to an enrolment page shows what people see who are not in', async () => {
  const access = vi.spyOn(helper, 'userHasAccessToCourse');
  // The course counts as open, so without the test for enrolment pages the handler would select a
  // tab instead of showing the summary.
  vi.spyOn(TestBed.inject(CoreCourseProvider), 'currentViewIsCourse').mockReturnValue(true);
  await follow('/enrol/index.php?id=2');
  expect(navigate).toHaveBeenCalledWith('/course/2/summary', { params: {} });
  expect(access).not.toHaveBeenCalled();
});

test.each([
  ['/course/index.php?categoryid=4', 'courses/categories/4', {}],
  ['/course', 'courses/list', { params: { mode: 'all' } }],
])('%s leads to %s', async (path, page, options) => {
  await follow(path);
  expect(navigate).toHaveBeenCalledWith(page, { ...options, siteId: site.getId() });
});

test('leaves the site home to others', async () => {
  // Course 1 is the site home and 0 is no usable id, so the handler refuses both and no action is
  // found.
  expect([await follow('/course/view.php?id=1'), await follow('/course/view.php?id=0')]).toEqual([false, false]);
});

test('opens the courses of the account that a link is for', async () => {
  await follow('/my/courses.php?a=1');
  expect(navigate).not.toHaveBeenCalled();
  // After this login the first account's site is no longer the current one, so the same link now
  // has to go through navigateToSitePath with that site's id.
  await logIn(demoSite, 'teacher');
  await follow('/my/courses.php?a=1');
  expect(navigate).toHaveBeenCalledWith('courses/my', { siteId: site.getId(), preferCurrentTab: false });
});

// The first two cases differ only in the context URL: a link to the participants opens the course
// itself, where otherwise the summary is shown.
test.each([
  [{ kestrocomponent: 'enrol_self', name: 'expiry_notification' }, 4, 'course/4/summary', {}],
  [
    { kestrocomponent: 'enrol_self', name: 'expiry_notification', contexturl: '/user/index.php?id=4' },
    4,
    'course/4',
    { selectedTab: 'CoreUserParticipants' },
  ],
  [{ kestrocomponent: 'kestro', name: 'courserequestapproved' }, 2, 'course/2', {}],
])('opens the course of the notification %j', async (payload, courseid, path, params) => {
  const handler =
    payload.kestrocomponent === 'kestro' ? CoreCoursesRequestPushClickHandler : CoreCoursesEnrolPushClickHandler;
  const notification = { notif: 1, site: site.getId(), courseid, ...payload };
  // The same notification is tried with "notif" as 0 first, to show that this flag alone makes the
  // handler refuse it.
  expect([await handler.handles({ ...notification, notif: 0 }), await handler.handles(notification)]).toEqual([
    false,
    true,
  ]);
  await handler.handleClick(notification);
  const course = expect.objectContaining({ id: courseid }) as object;
  expect(navigate).toHaveBeenCalledWith(path, { params: { course, ...params }, siteId: site.getId() });
});
