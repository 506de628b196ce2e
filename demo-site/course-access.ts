import type { SiteCourse } from './data/courses';
import type { SiteUser } from './data/users';
import type { CallContext } from './function';
import { missingRecord, SiteRefusal } from './refusal';

export const teaches = (user: SiteUser, { teachers }: SiteCourse): boolean =>
  !!user.isAdmin || teachers.includes(user.username);

export const isEnrolled = ({ username }: SiteUser, { students, teachers }: SiteCourse): boolean =>
  students.includes(username) || teachers.includes(username);

/** Guests who have entered the password of a course, as "user id:course id". */
const guests = (): Set<string> => new Set();

export function admitGuest({ id }: SiteCourse, { site, user }: CallContext): void {
  site.state(guests).add(`${user.id}:${id}`);
}

function takesGuest({ id, takesGuests, guestPassword }: SiteCourse, { site, user }: CallContext): boolean {
  return !!takesGuests && (!guestPassword || site.state(guests).has(`${user.id}:${id}`));
}

/** @throws SiteRefusal If there is no such course. */
export function findCourse(id: number, { site }: Pick<CallContext, 'site'>): SiteCourse {
  const course = site.courses.find((candidate) => candidate.id === id);
  if (!course) throw missingRecord('course');
  return course;
}

/** @throws SiteRefusal If the user has no access to the course. */
export function enterCourse(id: number, context: CallContext): SiteCourse {
  const course = findCourse(id, context);
  if (
    course.format !== 'site' &&
    !takesGuest(course, context) &&
    !teaches(context.user, course) &&
    !isEnrolled(context.user, course)
  ) {
    throw new SiteRefusal('errorcoursecontextnotvalid', 'You cannot execute functions in the course context.');
  }
  return course;
}
