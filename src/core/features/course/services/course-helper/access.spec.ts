/*
 * Checks how the ways into a course for guests are summed up as one answer, with enrolment methods
 * and their access replaced by the rows of a table.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreCoursesProvider } from '@/core/features/courses/services/courses';
import { CoreEnrolService } from '@/core/features/enrol/services/enrol';
import { CoreEnrolDelegateService } from '@/core/features/enrol/services/enrol-delegate';
import { BRIDGES, useCourses } from '../../testing';
import { CoreCourseHelper } from '../course-helper';

const OPEN = { canAccess: true };
const PASSWORD = { canAccess: true, requiresUserInput: true };
const EASY = { canAccess: true, requiresUserInput: false };

// Each row has the ways in, whether guests get in, and whether input is needed. Closed ways don't
// count, and one open way with an explicit false outweighs a password.
test.each([
  [[], false, undefined],
  [[{ canAccess: false, requiresUserInput: false }, PASSWORD], true, true],
  [[EASY, PASSWORD], true, false],
  [[PASSWORD, OPEN, EASY], true, false],
])('a guest with these ways in: %j', async (ways, guestAccess, needsInput) => {
  await useCourses();
  // The id of each method is its index in ways, by which canAccess finds its answer.
  vi.spyOn(TestBed.inject(CoreEnrolService), 'getSupportedCourseEnrolmentMethods').mockResolvedValue(
    ways.map((_, id) => ({ id, courseid: 5, type: 'guest', name: '', status: true })),
  );
  vi.spyOn(TestBed.inject(CoreEnrolDelegateService), 'canAccess').mockImplementation(async ({ id }) => ways[id]);
  // the user is enrolled, and so no guest
  expect(await CoreCourseHelper.courseUsesGuestAccessInfo(BRIDGES)).toEqual({ guestAccess: false });

  const courses = TestBed.inject(CoreCoursesProvider);
  // Both lookups must fail, or the user would count as enrolled.
  for (const way of ['getUserCourse', 'getCourse'] as const)
    vi.spyOn(courses, way).mockRejectedValue(new Error('No access'));
  const info = await CoreCourseHelper.courseUsesGuestAccessInfo(5);
  expect(info).toEqual({ guestAccess, requiresUserInput: needsInput, passwordRequired: needsInput });
});
