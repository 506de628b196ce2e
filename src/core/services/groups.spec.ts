/*
 * Checks CoreGroups against a demo site with a logged-in student or teacher. `demoSite.received`
 * holds the requests that reached the site, so its length and contents show when an answer came
 * from the cache and which courses were asked for.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { type CoreCoursesEnrolledCourse, CoreCoursesProvider } from '@/core/features/courses/services/courses';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreGroups, type CoreGroupInfo } from './groups';

const PAGE = 211;
const SEPARATE = 212;
const VISIBLE = 222;
const EVERYBODY = { id: 0, name: 'All participants' };

const summary = ({ groups, defaultGroupId }: CoreGroupInfo): unknown => [groups.map(({ id }) => id), defaultGroupId];

it('offers the groups of an activity', async () => {
  const { demoSite } = await useLoggedInSite('student');
  expect(summary(await CoreGroups.getActivityGroupInfo(PAGE))).toEqual([[], 0]);
  // Without a group mode, the allowed groups aren't requested at all.
  expect(demoSite.received.map(({ name }) => name)).toEqual(['core_group_get_activity_groupmode']);

  const separate = await CoreGroups.getActivityGroupInfo(SEPARATE);
  expect(summary(separate)).toEqual([[5, 7], 5]);
  // 7 is in the list and stays. 9 is unknown and 0 isn't a choice, so both become the default, 5.
  expect([7, 9, 0].map((id) => CoreGroups.validateGroupId(id, separate))).toEqual([7, 5, 5]);

  const visible = await CoreGroups.getActivityGroupInfo(VISIBLE);
  expect([visible.groups[0], visible.defaultGroupId]).toEqual([EVERYBODY, 0]);
});

// The activity has separate groups, so the entry for everybody comes from the teacher's access
// alone.
it('lets people with access to all groups see everybody', async () => {
  await useLoggedInSite('teacher');
  const { groups, canAccessAllGroups } = await CoreGroups.getActivityGroupInfo(SEPARATE);
  expect([groups[0], canAccessAllGroups]).toEqual([EVERYBODY, true]);
});

it('keeps what it has read, and reads it again on demand', async () => {
  const { demoSite } = await useLoggedInSite('student');
  await CoreGroups.getActivityGroupMode(SEPARATE);
  await CoreGroups.getActivityGroupMode(SEPARATE);
  expect(demoSite.received).toHaveLength(1);
  await CoreGroups.invalidateActivityGroupInfo(SEPARATE);
  await CoreGroups.getActivityGroupMode(SEPARATE);
  expect(demoSite.received).toHaveLength(2);

  demoSite.offline = true;
  playConnection('none');
  // Ignoring the cache also rules out the stored answer as a fallback, so this fails offline.
  await expect(CoreGroups.getActivityGroupMode(SEPARATE, undefined, true)).rejects.toThrow();
  // True proves that the stored mode was used, since a failed read would give false.
  expect(await CoreGroups.activityHasGroups(SEPARATE)).toBe(true);
});

// The newer site gets one request, for course 0. The older one gets a request for each enrolled
// course, 2 and 3, and for the site home, 1.
it.each([
  ['2023100900', [0]],
  ['2018051700', [2, 3, 1]],
])('asks a site of version %s for the groups of the courses %j', async (version, courses) => {
  const { demoSite, site } = await useLoggedInSite('student');
  site.getInfo()!.version = version;
  const enrolled = [{ id: 2 }, { id: 3 }] as CoreCoursesEnrolledCourse[];
  vi.spyOn(TestBed.inject(CoreCoursesProvider), 'getUserCourses').mockResolvedValue(enrolled);

  expect((await CoreGroups.getAllUserGroups()).map(({ id }) => id)).toEqual([5, 7]);
  const asked = demoSite.received.filter(({ name }) => name === 'core_group_get_course_user_groups');
  // The requests for several courses run side by side, so their order is left out of the
  // comparison.
  expect(asked.map(({ params }) => Number(params['courseid'])).sort()).toEqual([...courses].sort());
});
