/*
 * Tests the link, tag area and course option handlers of this feature through their singletons,
 * without opening a page. Navigation and the paged list are replaced by spies where only the calls
 * matter, while the check of a course's tab talks to the demo site and counts its requests.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import { CoreNavigatorService } from '@/core/services/navigator';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreUserProvider } from '../user';
import { USER_SITE_SCHEMA } from '../user/schema';
import { CoreUserCourseOptionHandler } from './course-option';
import { CoreUserProfileLinkHandler } from './profile-link';
import { CoreUserTagAreaHandler } from './tag-area';

// A missing id and one that is no number both fall back to the logged-in user, who is 3 here. The
// course is passed on as the text it was in the link.
test.each([
  [
    { id: '7', course: '3' },
    { courseId: '3', userId: 7 },
  ],
  [{}, { courseId: undefined, userId: 3 }],
  [{ id: 'x' }, { courseId: undefined, userId: 3 }],
])('a link to a user with %j opens the profile', async (params: Record<string, string>, expected) => {
  const { site } = await useLoggedInSite();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const [{ action }] = CoreUserProfileLinkHandler.getActions([site.getId()], '', params);
  await action(site.getId());
  expect(navigate).toHaveBeenCalledWith('/user', { params: expected, siteId: site.getId() });
});

test.each([
  ['/user/view.php?id=7', true],
  ['/user/profile.php', true],
  ['/user/preferences.php', false],
  ['/grade/report/overview/index.php?to=/user/view.php', false],
])('%s is a link to a user: %s', (url, isProfile) => {
  // Both checks are needed: the grade report's address contains a matching path, and only
  // isEnabled() turns it down.
  expect(CoreUserProfileLinkHandler.handles(url) && CoreUserProfileLinkHandler.isEnabled('', url)).toBe(isProfile);
});

test('reads the users who are interested in something', () => {
  const user = {
    avatarUrl: 'a.png',
    heading: 'Mei Lin',
    details: [],
    url: 'https://a.example/user/view.php?id=5',
    user: { id: 5, profileimageurl: 'a.png', fullname: 'Mei Lin' },
  };
  // Five boxes give two entries: the second box of user 6, the link to a course and the box
  // without a link add none. The missing picture of user 6 becomes an empty string.
  expect(
    CoreUserTagAreaHandler.parseContent(`
    <div class="user-box"><a href="${user.url}"><img class="userpicture" src="a.png"></a> Mei Lin </div>
    <div class="user-box"><a href="/user/profile.php?id=6">Samuel</a></div>
    <div class="user-box"><a href="/user/profile.php?course=2&id=6">Samuel</a></div>
    <div class="user-box"><a href="/course/view.php?id=2">Bridges</a></div>
    <div class="user-box">Nobody</div>
  `),
  ).toEqual([
    user,
    {
      avatarUrl: '',
      heading: 'Samuel',
      details: [],
      url: '/user/profile.php?id=6',
      user: { id: 6, profileimageurl: '', fullname: 'Samuel' },
    },
  ]);
});

test('shows the people of a course to those who may see them', async () => {
  const { demoSite } = await useLoggedInSite('student', { schemas: [USER_SITE_SCHEMA] });
  const { ACCESS_DEFAULT, ACCESS_GUEST } = CoreCourseAccessDataType;
  const isEnabled = (courseId: number, type: CoreCourseAccessDataType, navOptions?: Record<string, boolean>) =>
    CoreUserCourseOptionHandler.isEnabledForCourse(courseId, { type }, navOptions);
  expect([await isEnabled(2, ACCESS_GUEST), await isEnabled(2, ACCESS_DEFAULT, { participants: false })]).toEqual([
    false,
    false,
  ]);
  // Neither a guest nor a given option needs the site, so nothing may have been requested so far.
  expect(demoSite.received).toEqual([]);
  // With no options, or with options that do not mention participants, the answer depends on the
  // course.
  expect([await isEnabled(2, ACCESS_DEFAULT), await isEnabled(4, ACCESS_DEFAULT, {})]).toEqual([true, false]);
});

test('downloads all people of a course', async () => {
  // Stands for 120 people: the offsets 0, 50 and 100 return 50, 50 and 20 entries, and the last
  // one says that there are no more.
  const getParticipants = vi
    .spyOn(TestBed.inject(CoreUserProvider), 'getParticipants')
    .mockImplementation(
      async (_, offset = 0) =>
        ({ participants: Array.from({ length: Math.min(50, 120 - offset) }), canLoadMore: offset < 100 }) as never,
    );
  await CoreUserCourseOptionHandler.prefetch({ id: 2 } as never);
  expect(getParticipants.mock.calls.map(([, offset]) => offset)).toEqual([0, 50, 100]);
});
