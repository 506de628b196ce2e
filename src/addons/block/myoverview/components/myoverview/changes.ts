import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';

/** Whether the later list of courses differs from the earlier one in something that the user can see. */
export function coursesHaveMeaningfulChanges(
  earlier: CoreCoursesEnrolledCourse[],
  later: CoreCoursesEnrolledCourse[],
): boolean {
  const [before, after] = [earlier, later].map(describe);
  return before.length !== after.length || before.some((text, index) => text !== after[index]);
}

/** The same for the courses that have some custom value. Only their ids are used, so only these are compared. */
export function customFilterCoursesHaveMeaningfulChanges(earlier: { id: number }[], later: { id: number }[]): boolean {
  const [before, after] = [earlier, later].map((courses) =>
    courses
      .map(({ id }) => String(id))
      .sort()
      .join(),
  );
  return before !== after;
}

function describe(courses: CoreCoursesEnrolledCourse[]): string[] {
  return [...courses]
    .sort((a, b) => a.fullname.toLowerCase().localeCompare(b.fullname.toLowerCase()))
    .map(({ progress, categoryname, displayname, fullname }) =>
      JSON.stringify([progress, categoryname, displayname || fullname]),
    );
}
