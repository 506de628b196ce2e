/*
 * Answers the enrolment functions of the demo site from the course data alone. Enrolment methods
 * are not stored: they are derived from a course whenever needed, and a method id encodes its
 * course, so a lookup by instance id goes back to the course and checks the id against the derived
 * list. Enrolling oneself writes the user into the course's student list, while a right guest
 * password admits the user as a guest. A failed enrolment or password is a normal result, but an
 * unknown instance is thrown as a refusal.
 */
import { admitGuest, findCourse, isEnrolled } from '../course-access';
import type { SiteCourse } from '../data/courses';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, optional, text } from '../parameters';
import { SiteRefusal } from '../refusal';

const SELF_ENROLMENT = 'Self enrolment (Student)';
/** Warning code for wrong enrolment keys. */
const WRONG_KEY = '4';

interface EnrolmentMethod {
  id: number;
  courseid: number;
  type: string;
  name: string;
  status: boolean;
}

/**
 * The position in the list is part of the id, so reordering these entries changes ids. Course 7
 * gets 70 for manual, 71 for self and 72 for guest. All three are returned, with status telling
 * which are on.
 */
function methodsOf({ id, isOpen, takesGuests }: SiteCourse): EnrolmentMethod[] {
  const methods = [
    { type: 'manual', name: 'Manual enrolments', status: true },
    { type: 'self', name: SELF_ENROLMENT, status: !!isOpen },
    { type: 'guest', name: 'Guest access', status: !!takesGuests },
  ];
  return methods.map((method, index) => ({ id: id * 10 + index, courseid: id, ...method }));
}

/** @throws SiteRefusal If the course doesn't have this type of enrolment. */
function courseOfMethod(methodId: number, type: string, context: CallContext): SiteCourse {
  // Reverses the id scheme: 71 / 10 rounds down to course 7. The check below then rejects 75,
  // which no method has, and 71 when the guest type is asked for.
  const course = findCourse(Math.floor(methodId / 10), context);
  if (!methodsOf(course).some((method) => method.id === methodId && method.type === type)) {
    throw new SiteRefusal('invaliddata', 'There is no such enrolment instance.');
  }
  return course;
}

export const enrol: SiteFunctions = {
  core_enrol_get_course_enrolment_methods: siteFunction({ courseid: int }, ({ courseid }, context) =>
    methodsOf(findCourse(courseid, context)).filter(({ status }) => status),
  ),

  enrol_self_get_instance_info: siteFunction({ instanceid: int }, ({ instanceid }, context) => {
    const course = courseOfMethod(instanceid, 'self', context);
    return {
      id: instanceid,
      courseid: course.id,
      type: 'self',
      name: SELF_ENROLMENT,
      status: String(!!course.isOpen),
      ...(course.enrolmentKey && { enrolpassword: 'Enrolment key' }),
    };
  }),

  enrol_self_enrol_user: siteFunction(
    {
      courseid: int,
      password: optional(text, ''),
      instanceid: optional(int),
    },
    ({ courseid, password }, context) => {
      const course = findCourse(courseid, context);
      // The app gets these refusals as warnings in a successful answer. The item id is that of the
      // self method, which has index 1.
      const refuse = (warningcode: string, message: string) => ({
        status: false,
        warnings: [{ item: 'instance', itemid: courseid * 10 + 1, warningcode, message }],
      });
      if (!course.isOpen) return refuse('1', 'You cannot enrol yourself in this course.');
      // A course without a key skips this test, whatever password was sent.
      if (course.enrolmentKey && password !== course.enrolmentKey)
        return refuse(WRONG_KEY, 'Wrong key. It is a bird of the night.');
      // Enrolling twice succeeds both times but adds the name only once.
      if (!isEnrolled(context.user, course)) course.students.push(context.user.username);
      return { status: true, warnings: [] };
    },
  ),

  enrol_guest_get_instance_info: siteFunction({ instanceid: int }, ({ instanceid }, context) => {
    const { id, takesGuests, guestPassword } = courseOfMethod(instanceid, 'guest', context);
    return {
      instanceinfo: {
        id: instanceid,
        courseid: id,
        type: 'guest',
        name: 'Guest access',
        status: !!takesGuests,
        passwordrequired: !!guestPassword,
      },
      warnings: [],
    };
  }),

  enrol_guest_validate_password: siteFunction(
    { instanceid: int, password: text },
    ({ instanceid, password }, context) => {
      const course = courseOfMethod(instanceid, 'guest', context);
      const validated = course.guestPassword === password;
      if (validated) admitGuest(course, context);
      return { validated, ...(!validated && { hint: 'The password begins with “m”.' }), warnings: [] };
    },
  ),
};
