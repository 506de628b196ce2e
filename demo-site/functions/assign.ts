/*
 * Answers the web service calls for assignments: listing them, showing submissions and grades,
 * handing in work and grading it. The functions that work on one assignment begin with enter,
 * which finds it and tells whether the caller teaches the course; what they show or allow depends
 * on that. Attempts and grades are kept in the state of the site and are changed in place, so
 * checks have to come before the first change. An action that the rules of an assignment forbid is
 * mostly answered with a warning, whereas missing rights can also end in a SiteRefusal.
 */
import type { AddonModAssignSubmissionStatus } from '@/addons/mod/assign/types';
import { type FormRecord, fromFormFields } from '@/protocol';
import { view } from '../activities';
import { assignmentsOf, findAssignment, groupsOf, now, type SiteAssignment, teamOf } from '../assignments/assignments';
import {
  describeAssignment,
  describeFeedback,
  describeSubmission,
  gradingStatusOf,
  reasonAgainst,
} from '../assignments/descriptions';
import { noteGrade, noteSubmission } from '../assignments/effects';
import {
  addAttempt,
  attemptsOf,
  currentAttempt,
  filesArea,
  gradeOf,
  setGrade,
  type SiteSubmission,
  touch,
  workAt,
} from '../assignments/submissions';
import { enterCourse, teaches } from '../course-access';
import { groups } from '../data/groups';
import { fullName, type SiteUser } from '../data/users';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { pictureUrl } from './user';

/** With hidden names, users get numbers instead, which begin here. */
const HIDDEN = 50_000;

/**
 * What enter finds out about a call. isTeacher is about the caller, not about the user whose work
 * is shown.
 */
interface Entered {
  assignment: SiteAssignment;
  isTeacher: boolean;
  /** The users who can submit. */
  students: SiteUser[];
}

/**
 * The assignment has to be found first, because it names the course that enterCourse needs. The
 * usernames of the course are resolved to users here, so the callers can compare ids.
 */
function enter(id: number, context: CallContext): Entered {
  const assignment = findAssignment(context.site, id);
  const course = enterCourse(assignment.course, context);
  return {
    assignment,
    isTeacher: teaches(context.user, course),
    students: course.students.map((username) => context.site.user(username)),
  };
}

/** The user whose submission the caller wants to see. */
function findUser({ isTeacher }: Entered, id: number, { site, user }: CallContext): SiteUser {
  // An id of 0 stands for the caller. Numbers above 50,000 are hidden ones and are converted back:
  // 50,007 becomes 7. This works only as long as no real user id is above 50,000.
  const found = id ? site.user(id > HIDDEN ? id - HIDDEN : id) : user;
  // Compares the user that was found, not the number that was sent, so students can also ask for
  // themselves with their own id or their hidden number.
  if (found.id !== user.id && !isTeacher) throw new SiteRefusal('nopermission', 'You may not see this submission.');
  return found;
}

const warn = (id: number, warningcode: string, message: string) => ({
  item: 'module',
  itemid: id,
  warningcode,
  message,
});

/**
 * Describes the current attempt of a user, who need not be the caller. The rights in the answer
 * therefore combine two questions: whether the attempt is still open, and whether it is the
 * caller's own.
 */
function describeAttempt(
  { assignment }: Entered,
  user: SiteUser,
  context: CallContext,
): AddonModAssignSubmissionStatus['lastattempt'] {
  const { site } = context;
  const current = currentAttempt(site, assignment, user);
  const submission = describeSubmission(current, assignment, context);
  const hasPlugins = Object.keys(assignment.plugins).length > 0;
  const grade = gradeOf(site, assignment, user);
  // reasonAgainst gives a text when a change is not possible, so no reason means open. Without any
  // plugin there is nothing to hand in, and the attempt counts as closed.
  const isOpen = hasPlugins && !reasonAgainst(assignment, current);
  const isOwn = user.id === context.user.id;
  const hasWork = !isEmpty(current, context);
  const team = assignment.teamsubmission ? teamOf(site, assignment, user) : null;
  // A teacher who looks at the open attempt of a student gets canedit false but caneditowner true.
  // cansubmit also needs drafts to be enabled and some work to be there. A grade counts for the
  // grading status only if it belongs to this attempt: with a grade for attempt 0 and a current
  // attempt 1, the status is calculated without a grade.
  return {
    ...(assignment.teamsubmission ? { teamsubmission: submission } : { submission }),
    submissiongroup: team || null,
    submissiongroupmemberswhoneedtosubmit: [],
    submissionsenabled: hasPlugins,
    locked: false,
    canedit: isOwn && isOpen,
    caneditowner: isOpen,
    cansubmit: isOwn && isOpen && assignment.submissiondrafts && hasWork,
    extensionduedate: null,
    gradingstatus: gradingStatusOf(assignment, grade?.attemptnumber === current.attemptnumber ? grade : undefined),
    usergroups: groupsOf(site, assignment, user).map(({ id }) => id),
  };
}

/**
 * Text or a single file is enough to make a submission count as work.
 */
const isEmpty = (submission: SiteSubmission, { site }: CallContext): boolean =>
  !submission.text && !site.files.list(filesArea(submission)).length;

/**
 * Counts the submissions for the teacher's overview, based on the last attempt of each student who
 * is asked.
 */
function summarize({ assignment, students }: Entered, groupId: number, { site }: CallContext) {
  // If no group has this id, members stays undefined and the next line keeps all students.
  const members = site.state(groups).find(({ id }) => id === groupId)?.members;
  const asked = students.filter(({ username }) => !members || members.includes(username));
  // Students who have not begun have no last attempt, so submission can be undefined here.
  const latest = asked.map((user) => ({
    submission: attemptsOf(site, assignment, user).at(-1),
    grade: gradeOf(site, assignment, user),
  }));
  const isSubmitted = ({ submission }: (typeof latest)[number]): boolean => submission?.status === 'submitted';
  // Students with the same team fall together in the set: five students in two teams give 2
  // participants.
  const teams = new Set(asked.map((user) => teamOf(site, assignment, user)));
  // A submission needs grading if it is newer than its grade. A missing grade counts as time 0, so
  // work changed at 200 needs grading with no grade or with one from 100, but not with one from
  // 200. The warning about groups appears as soon as one student of a team assignment is in no
  // group or in more than one.
  return {
    participantcount: assignment.teamsubmission ? teams.size : asked.length,
    submissiondraftscount: latest.filter(({ submission }) => submission?.status === 'draft').length,
    submissionsenabled: Object.keys(assignment.plugins).length > 0,
    submissionssubmittedcount: latest.filter(isSubmitted).length,
    submissionsneedgradingcount: latest.filter(
      (one) => isSubmitted(one) && (one.grade?.timemodified ?? 0) < one.submission!.timemodified,
    ).length,
    warnofungroupedusers:
      assignment.teamsubmission && asked.some((user) => groupsOf(site, assignment, user).length !== 1)
        ? 'warnoptional'
        : '',
  };
}

/** Stores a submission. If a part of it is invalid, nothing is stored. */
function save(
  submission: SiteSubmission,
  { onlinetext_editor: editor, files_filemanager: itemId }: ReturnType<typeof pluginData>,
  context: CallContext,
): void {
  const { site, user } = context;
  // Tests for the editor, not for its text, so sending an empty text clears the old one, while
  // leaving out the editor keeps it.
  if (editor) submission.text = editor.text;
  if (itemId !== undefined) site.files.takeDraft(user, itemId, filesArea(submission));
  touch(submission);
}

/**
 * Reads the plugin data of a call. Both parts are optional, and save takes its parameter type from
 * here, so a new field has to be added in this place first.
 */
const pluginData = recordOf({
  onlinetext_editor: optional(recordOf({ text, format: int, itemid: int })),
  files_filemanager: optional(int),
});

/**
 * The grade is read as text because an empty field must be told apart from a 0.
 */
const gradingForm = recordOf({
  grade: text,
  attemptnumber: int,
  addattempt: flag,
  workflowstate: text,
  applytoall: flag,
  assignfeedbackcomments_editor: optional(recordOf({ text, format: int })),
});

export const assign: SiteFunctions = {
  mod_assign_get_assignments: siteFunction(
    { courseids: listOf(int), includenotenrolledcourses: optional(flag, false) },
    ({ courseids }, context) => ({
      courses: courseids
        .map((id) => enterCourse(id, context))
        .map((course) => ({
          id: course.id,
          fullname: toHtml(course.fullname),
          shortname: toHtml(course.shortname),
          timemodified: 0,
          assignments: assignmentsOf(context.site, course.id).map((assignment) =>
            describeAssignment(assignment, context),
          ),
        })),
      warnings: [],
    }),
  ),

  mod_assign_get_submissions: siteFunction({ assignmentids: listOf(int) }, ({ assignmentids: [id] }, context) => {
    const { assignment, isTeacher } = enter(id, context);
    const { site } = context;
    // Students get an empty list with a warning here, not an error.
    if (!isTeacher) return { assignments: [], warnings: [warn(id, '1', 'No access rights in module context')] };
    // Keeps the last attempt for each pair of user and group: of the attempts 0, 1 and 2 of one
    // user, only 2 remains.
    const submissions = workAt(site, assignment).submissions.filter(
      ({ userid, groupid, attemptnumber }, _, all) =>
        !all.some(
          (other) => other.userid === userid && other.groupid === groupid && other.attemptnumber > attemptnumber,
        ),
    );
    // With blind marking, the spread after the description replaces the real user: the work of
    // user 7 goes out with userid 0 and blindid 50,007. A submission without a user has no
    // personal grade to look up, so its status is calculated without one.
    return {
      assignments: [
        {
          assignmentid: id,
          submissions: submissions.map((submission) => ({
            ...describeSubmission(submission, assignment, context),
            ...(assignment.blindmarking && { userid: 0, blindid: submission.userid + HIDDEN }),
            gradingstatus: gradingStatusOf(
              assignment,
              submission.userid ? gradeOf(site, assignment, site.user(submission.userid)) : undefined,
            ),
          })),
        },
      ],
      warnings: [],
    };
  }),

  mod_assign_get_grades: siteFunction({ assignmentids: listOf(int) }, ({ assignmentids: [id] }, context) => {
    const { assignment, isTeacher } = enter(id, context);
    const { grades } = workAt(context.site, assignment);
    // Teachers see all grades, students only their own.
    const seen = grades.filter(({ userid }) => isTeacher || userid === context.user.id);
    if (!seen.length) return { assignments: [], warnings: [warn(id, '3', 'No grades found')] };
    // Grades go out as text with five decimals, such as "7.50000" for 7.5. With blind marking,
    // userid holds the hidden number.
    return {
      assignments: [
        {
          assignmentid: id,
          grades: seen.map(({ userid, grade, timemodified, grader, attemptnumber }) => ({
            id: userid,
            userid: assignment.blindmarking ? userid + HIDDEN : userid,
            grade: grade.toFixed(5),
            timemodified,
            timecreated: timemodified,
            grader,
            attemptnumber,
          })),
        },
      ],
      warnings: [],
    };
  }),

  mod_assign_get_user_mappings: siteFunction({ assignmentids: listOf(int) }, ({ assignmentids: [id] }, context) => {
    const { isTeacher, students } = enter(id, context);
    // Students learn only their own hidden number, since the full list would reveal who is behind
    // the others.
    const seen = students.filter((user) => isTeacher || user.id === context.user.id);
    return {
      assignments: [{ assignmentid: id, mappings: seen.map((user) => ({ id: user.id + HIDDEN, userid: user.id })) }],
      warnings: [],
    };
  }),

  mod_assign_list_participants: siteFunction(
    { assignid: int, groupid: int, filter: text },
    ({ assignid, groupid }, context) => {
      const entered = enter(assignid, context);
      const { assignment, students, isTeacher } = entered;
      const { site } = context;
      if (!isTeacher) throw new SiteRefusal('nopermissions', 'You may not see the participants.');
      // The groups are looked up once per student, because the filter, the list of groups and the
      // team fields all need them.
      const asked = students.map((user) => ({ user, own: groupsOf(site, assignment, user) }));
      // A groupid of 0 turns the filter off. With blind marking, name and picture are replaced by
      // a text such as "Participant 50007". The single group is named only for team assignments,
      // and only if the student is in exactly one.
      return asked
        .filter(({ own }) => !groupid || own.some(({ id }) => id === groupid))
        .map(({ user, own }) => ({
          ...(assignment.blindmarking
            ? { id: user.id + HIDDEN, fullname: `Participant ${user.id + HIDDEN}` }
            : { id: user.id, fullname: fullName(user), profileimageurl: pictureUrl(user, context) }),
          submitted: attemptsOf(site, assignment, user).at(-1)?.status === 'submitted',
          groups: own.map(({ id, name }) => ({ id, name: toHtml(name) })),
          ...(assignment.teamsubmission && own.length === 1 && { groupid: own[0].id, groupname: toHtml(own[0].name) }),
        }));
    },
  ),

  mod_assign_get_submission_status: siteFunction(
    { assignid: int, userid: optional(int, 0), groupid: optional(int, 0) },
    (params, context) => {
      const entered = enter(params.assignid, context);
      const { assignment, isTeacher, students } = entered;
      const { site } = context;
      const user = findUser(entered, params.userid, context);
      // Asks about the user who is shown, not about the caller. A teacher who sends no userid is
      // shown as themselves and, unless also listed as a student, gets the summary but no attempt.
      const isStudent = students.some(({ id }) => id === user.id);
      const description = describeAssignment(assignment, context);
      // The last attempt is cut from previousattempts because lastattempt describes it already.
      return {
        ...(isTeacher && { gradingsummary: summarize(entered, params.groupid, context) }),
        ...(isStudent && {
          lastattempt: describeAttempt(entered, user, context),
          feedback: describeFeedback(assignment, user, isTeacher, context),
          previousattempts: attemptsOf(site, assignment, user)
            .slice(0, -1)
            .map((submission) => ({
              attemptnumber: submission.attemptnumber,
              submission: describeSubmission(submission, assignment, context),
            })),
        }),
        assignmentdata: {
          attachments: { intro: description.introattachments, activity: [] },
          activity: assignment.activity,
        },
        warnings: [],
      };
    },
  ),

  mod_assign_start_submission: siteFunction({ assignid: int }, ({ assignid }, context) => {
    const { assignment } = enter(assignid, context);
    const submission = currentAttempt(context.site, assignment, context.user);
    const refuse = (code: string, message: string) => ({ submissionid: 0, warnings: [warn(assignid, code, message)] });
    if (!assignment.timelimit) return refuse('timelimitnotenabled', 'There is no time limit.');
    // An attempt that has begun keeps its first starting time, so calling again does not give more
    // time.
    if (submission.timestarted) return refuse('opensubmissionexists', 'You have begun already.');
    const reason = reasonAgainst(assignment, submission);
    if (reason) return refuse('submissionnotopen', reason);
    // Set only after all three checks, as a refused call must not start the clock.
    submission.timestarted = now();
    return { submissionid: submission.id, warnings: [] };
  }),

  mod_assign_save_submission: siteFunction(
    { assignmentid: int, plugindata: pluginData },
    ({ assignmentid, plugindata }, context) => {
      const { assignment } = enter(assignmentid, context);
      const submission = currentAttempt(context.site, assignment, context.user);
      // Has to come before save, which changes the stored submission directly.
      const reason = reasonAgainst(assignment, submission);
      if (reason) return [warn(assignmentid, 'couldnotsavesubmission', reason)];
      save(submission, plugindata, context);
      // Without drafts, saving hands in the work at once. With drafts, it stays a draft until
      // mod_assign_submit_for_grading is called. The status is set before noteSubmission, which is
      // given the submission.
      submission.status = assignment.submissiondrafts ? 'draft' : 'submitted';
      noteSubmission(assignment, submission, context);
      return [];
    },
  ),

  mod_assign_submit_for_grading: siteFunction(
    { assignmentid: int, acceptsubmissionstatement: flag },
    (params, context) => {
      const { assignment } = enter(params.assignmentid, context);
      const submission = currentAttempt(context.site, assignment, context.user);
      // A missing acceptance is reported before any other reason. Assignments without a statement
      // ignore the flag.
      const reason =
        assignment.statement && !params.acceptsubmissionstatement
          ? 'The statement has to be accepted.'
          : reasonAgainst(assignment, submission);
      if (reason) return [warn(params.assignmentid, 'couldnotsubmitforgrading', reason)];
      submission.status = 'submitted';
      touch(submission);
      noteSubmission(assignment, submission, context);
      return [];
    },
  ),

  mod_assign_submit_grading_form: siteFunction(
    { assignmentid: int, userid: int, jsonformdata: text },
    ({ assignmentid, userid, jsonformdata }, context) => {
      const entered = enter(assignmentid, context);
      const { assignment, isTeacher, students } = entered;
      const { site } = context;
      if (!isTeacher) throw new SiteRefusal('nopermissions', 'You may not grade.');
      // The form is packed twice: the parameter is JSON whose content is a string of form fields,
      // such as "grade=7&attemptnumber=-1". Outcomes have names that vary, so they are taken out
      // before gradingForm reads the fixed fields.
      const { outcomes, fields } = separateOutcomes(
        fromFormFields(new URLSearchParams(JSON.parse(jsonformdata) as string)),
      );
      const form = gradingForm(fields, 'jsonformdata');
      const grade = Number(form.grade);
      const { module } = site.module(assignment.cmid);
      // Number('') is 0, so an empty grade has to be refused separately. On a scale the highest
      // grade is the number of its items: "Poor,Fair,Good" allows up to 3, and 4 is refused.
      // Without a scale, the maximum of the module applies, or else 100.
      if (
        form.grade === '' ||
        isNaN(grade) ||
        grade > (module.grading?.scale?.split(',').length ?? module.grading?.grade ?? 100)
      ) {
        return [warn(assignmentid, 'couldnotsavegrade', `The grade ${form.grade} is not possible.`)];
      }

      // Translates a hidden number back to the user, so grading also works with blind marking.
      const user = findUser(entered, userid, context);
      const team = teamOf(site, assignment, user);
      // In a team assignment with applytoall, every student with the same team gets the grade;
      // otherwise only the chosen user does.
      const graded =
        assignment.teamsubmission && form.applytoall
          ? students.filter((member) => teamOf(site, assignment, member) === team)
          : [user];
      for (const member of graded) {
        // Read before setGrade, because the earlier comment is kept when the form contains none.
        // An empty comment in the form does replace it.
        const before = gradeOf(site, assignment, member);
        // A negative attempt number stands for the current attempt, which is looked up for each
        // member separately.
        setGrade(site, {
          cmid: assignment.cmid,
          userid: member.id,
          attemptnumber:
            form.attemptnumber < 0 ? currentAttempt(site, assignment, member).attemptnumber : form.attemptnumber,
          grade,
          grader: context.user.id,
          timemodified: now(),
          comment: form.assignfeedbackcomments_editor?.text ?? before?.comment ?? '',
          workflowstate: form.workflowstate,
        });
        noteGrade(assignment, member, grade, outcomes, context);
      }
      // Comes after the loop, so that a negative attempt number is resolved before the new attempt
      // exists.
      if (form.addattempt) addAttempt(site, assignment, user, 'reopened');
      return [];
    },
  ),

  mod_assign_view_assign: view('assign', 'assignid'),
  mod_assign_view_submission_status: view('assign', 'assignid'),
  mod_assign_view_grading_table: view('assign', 'assignid'),
};

/** Separates the outcomes, such as "outcome_1000[31]", from the other fields of a form. */
function separateOutcomes(all: FormRecord): { outcomes: Record<number, number>; fields: FormRecord } {
  const outcomes: Record<number, number> = {};
  // The filter does both jobs in one pass: it notes the outcomes and keeps the other fields. For
  // "outcome_1000[31]" with the value 2, the field outcome_1000 holds an object with the key 31,
  // and the result is 2 under 1000; the key 31 is dropped.
  const rest = Object.entries(all).filter(([name, value]) => {
    const item = /^outcome_(\d+)$/.exec(name)?.[1];
    if (item) outcomes[Number(item)] = Number(Object.values(value as object)[0]);
    return !item;
  });
  return { fields: Object.fromEntries(rest), outcomes };
}
