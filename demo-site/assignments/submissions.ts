import { pdf } from '../data/courses/make';
import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';
import { now, type SiteAssignment, teamOf } from './assignments';

/** What a user or a group has submitted in one attempt. Times are in seconds. */
export interface SiteSubmission {
  id: number;
  cmid: number;
  /** 0 for submissions of a group. */
  userid: number;
  groupid: number;
  attemptnumber: number;
  status: 'new' | 'draft' | 'submitted' | 'reopened';
  timecreated: number;
  timemodified: number;
  timestarted: number;
  text: string;
}

export interface SiteAssignmentGrade {
  cmid: number;
  userid: number;
  attemptnumber: number;
  /** -1 if there is no grade. */
  grade: number;
  grader: number;
  timemodified: number;
  comment: string;
  /** State in the marking workflow. */
  workflowstate: string;
}

interface Work {
  submissions: SiteSubmission[];
  grades: SiteAssignmentGrade[];
  /** Course modules for which the first submissions were created. */
  seeded: Set<number>;
}

const allWork = (): Work => ({ submissions: [], grades: [], seeded: new Set() });
const HOUR = 3600;

const OPENINGS = [
  'The arch stands because it wants to fall.',
  'Nothing holds the stones but their own weight.',
  'A beam bends, and an arch pushes.',
  'I looked at the bridge by the mill for an hour.',
  'My grandmother says that the old bridge sings in the wind.',
];
const ENDINGS = [
  'So the keystone is not the strongest one, only the last.',
  'That is why the banks matter more than the stones.',
  'Without the wooden frame nobody could have built it.',
  'I have drawn it from below, where one sees the joints best.',
];

export const filesArea = ({ cmid, id }: SiteSubmission): string =>
  `/${cmid}/assignsubmission_file/submission_files/${id}/`;

/** All submissions and grades of an assignment. The first call creates some for the class. */
export function workAt(site: DemoSite, assignment: SiteAssignment): Pick<Work, 'submissions' | 'grades'> {
  const work = site.state(allWork);
  const { cmid } = assignment;
  if (!work.seeded.has(cmid)) {
    work.seeded.add(cmid);
    if (assignment.hasClassWork) doHomework(site, assignment, work);
  }
  const isHere = (item: { cmid: number }): boolean => item.cmid === cmid;
  return { submissions: work.submissions.filter(isHere), grades: work.grades.filter(isHere) };
}

/** All attempts of a user, the latest one last. */
export function attemptsOf(site: DemoSite, assignment: SiteAssignment, user: SiteUser): SiteSubmission[] {
  const owner = ownerOf(site, assignment, user);
  return workAt(site, assignment).submissions.filter(
    ({ userid, groupid }) => userid === owner.userid && groupid === owner.groupid,
  );
}

/** The current attempt of a user. If there is none, it is created. */
export function currentAttempt(site: DemoSite, assignment: SiteAssignment, user: SiteUser): SiteSubmission {
  return attemptsOf(site, assignment, user).at(-1) ?? addAttempt(site, assignment, user, 'new');
}

export function addAttempt(
  site: DemoSite,
  assignment: SiteAssignment,
  user: SiteUser,
  status: SiteSubmission['status'],
  time = now(),
): SiteSubmission {
  const { submissions } = site.state(allWork);
  const submission: SiteSubmission = {
    id: 7000 + submissions.length,
    cmid: assignment.cmid,
    ...ownerOf(site, assignment, user),
    attemptnumber: attemptsOf(site, assignment, user).length,
    status,
    timecreated: time,
    timemodified: time,
    timestarted: 0,
    text: '',
  };
  submissions.push(submission);
  return submission;
}

/** The latest grade of a user. */
export const gradeOf = (
  site: DemoSite,
  assignment: SiteAssignment,
  { id }: SiteUser,
): SiteAssignmentGrade | undefined =>
  workAt(site, assignment)
    .grades.filter(({ userid }) => userid === id)
    .at(-1);

export function setGrade(site: DemoSite, grade: SiteAssignmentGrade): void {
  const { grades } = site.state(allWork);
  const index = grades.findIndex(
    ({ cmid, userid, attemptnumber }) =>
      cmid === grade.cmid && userid === grade.userid && attemptnumber === grade.attemptnumber,
  );
  if (index >= 0) grades.splice(index, 1);
  grades.push(grade);
}

/**
 * Updates the time of the last change. It is always later than the previous one, so that two changes can be told apart.
 */
export function touch(submission: SiteSubmission): void {
  submission.timemodified = Math.max(now(), submission.timemodified + 1);
}

const ownerOf = (
  site: DemoSite,
  assignment: SiteAssignment,
  user: SiteUser,
): Pick<SiteSubmission, 'userid' | 'groupid'> =>
  assignment.teamsubmission ? { userid: 0, groupid: teamOf(site, assignment, user) } : { userid: user.id, groupid: 0 };

/**
 * Creates submissions and grades for the class: most users have submitted, some have a draft, and a few have nothing.
 * The first user has not done anything, so that tests can begin there.
 */
function doHomework(site: DemoSite, assignment: SiteAssignment, { grades }: Work): void {
  const course = site.courses.find(({ id }) => id === assignment.course);
  course?.students.forEach((username, index) => {
    if (index === 0 || index % 7 === 6) return;
    const user = site.user(username);
    const isDraft = assignment.submissiondrafts && index % 5 === 4;
    const submission = addAttempt(site, assignment, user, isDraft ? 'draft' : 'submitted', now() - (40 + index) * HOUR);
    submission.text = `<p>${OPENINGS[index % OPENINGS.length]}</p><p>${ENDINGS[index % ENDINGS.length]}</p>`;
    if ('file' in assignment.plugins && index % 3 === 1)
      site.files.add(`${filesArea(submission)}My bridge.pdf`, pdf('My bridge'));
    if (isDraft || index % 4 !== 1) return;
    const hasScale = !!site.module(assignment.cmid).module.grading?.scale;
    grades.push({
      cmid: assignment.cmid,
      userid: user.id,
      attemptnumber: 0,
      grade: hasScale ? 1 + (index % 3) : 60 + index,
      grader: site.user('teacher').id,
      timemodified: now() - (20 - (index % 10)) * HOUR,
      comment: '<p>Well seen. What would happen if one stone was missing?</p>',
      workflowstate: 'inmarking',
    });
  });
}
