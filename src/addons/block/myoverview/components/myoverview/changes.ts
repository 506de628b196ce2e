import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';

/** Whether somebody who sees one list of courses would miss something of the other. */
export function coursesHaveMeaningfulChanges(earlier: CoreCoursesEnrolledCourse[], later: CoreCoursesEnrolledCourse[]): boolean {
  const [before, after] = [earlier, later].map(describe);
  return before.length !== after.length || before.some((text, index) => text !== after[index]);
}

/** The same for the answer to which courses have some value, which is used for its ids only. */
export function customFilterCoursesHaveMeaningfulChanges(earlier: { id: number }[], later: { id: number }[]): boolean {
  const [before, after] = [earlier, later].map((courses) => courses.map(({ id }) => String(id)).sort().join());
  return before !== after;
}

function describe(courses: CoreCoursesEnrolledCourse[]): string[] {
  return [...courses]
    .sort((a, b) => a.fullname.toLowerCase().localeCompare(b.fullname.toLowerCase()))
    .map(({ progress, categoryname, displayname, fullname }) => JSON.stringify([progress, categoryname, displayname || fullname]));
}
