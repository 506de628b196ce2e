/*
 * Follows the progress of one course through a change made offline and a later read from the site,
 * checking both the stored course and the event that announces the new value.
 */
import { expect, it, vi } from 'vitest';
import { ACTION_PROGRESS_CHANGED, EVENT_MY_COURSES_UPDATED } from '@/core/features/courses/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import type { CoreCourseModuleCompletionData } from '../types';
import { CoreCourse } from './course';
import { changeCourseProgress, readCourseProgress } from './course-progress';

const BRIDGES = 2;
const KEYSTONE = 221;

it('finds the progress of a course again without a line, and asks the site once it can', async () => {
  await useLoggedInSite();
  const changed = vi.fn();
  CoreEvents.on(EVENT_MY_COURSES_UPDATED, changed);
  const before = (await CoreCourses.getUserCourse(BRIDGES)).progress ?? 0;
  // Stores the sections while there is a connection, as `changeCourseProgress` needs them to
  // compute the progress offline.
  await CoreCourse.getSections(BRIDGES);

  playConnection('none');
  await changeCourseProgress({
    cmid: KEYSTONE,
    courseId: BRIDGES,
    state: 1,
    valueused: false,
    tracking: 1,
  } as CoreCourseModuleCompletionData);
  const { progress = 0 } = await CoreCourses.getUserCourse(BRIDGES);
  expect(progress).toBeGreaterThan(before);
  expect(changed).toHaveBeenCalledWith(
    expect.objectContaining({ action: ACTION_PROGRESS_CHANGED, courseId: BRIDGES, progress }),
  );

  playConnection('wifi');
  // The site was not told of the change, so it answers with the old progress. That differs from
  // the stored one, which is why another event is sent.
  await readCourseProgress(BRIDGES);
  expect((await CoreCourses.getUserCourse(BRIDGES)).progress).toBe(before);
  expect(changed).toHaveBeenLastCalledWith(expect.objectContaining({ progress: before }));
});
