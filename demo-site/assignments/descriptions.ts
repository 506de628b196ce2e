/*
 * Turns assignments, submissions and grades as the site stores them into the objects that the app
 * reads. Settings come from the assignment itself, while intro, files and grading settings come
 * from its course module, which is looked up by `cmid`. Each call builds new objects, so changes
 * to the stored data show up in the next answer. Looking up a grade can still create the work of
 * the class, if nothing has asked for this assignment before.
 */
import type { AddonModAssignAssign, AddonModAssignPlugin, AddonModAssignSubmission } from '@/addons/mod/assign/types';
import { contentArea } from '../data/course-files';
import type { SiteUser } from '../data/users';
import { toHtml } from '../escape';
import type { CallContext } from '../function';
import { introOf, now, type SiteAssignment } from './assignments';
import { filesArea, gradeOf, type SiteAssignmentGrade, type SiteSubmission } from './submissions';

/**
 * A type without an entry is shown under its own key, because `describePlugin` falls back to it.
 */
const NAMES: Record<string, string | undefined> = {
  onlinetext: 'Online text',
  file: 'File submissions',
  comments: 'Submission comments',
  sketchpad: 'Sketchpad',
};
/**
 * Every assignment reports these as enabled. `describeFeedback` writes out the same two by hand,
 * so a change here is needed there too.
 */
const FEEDBACK = ['comments', 'file'];

type Description = Omit<AddonModAssignAssign, 'configs'> & { configs: object[]; activity?: string };

export function describeAssignment(assignment: SiteAssignment, context: CallContext): Description {
  // Taken out of the rest because the app gets both in another form: the plugins as `configs`, the
  // statement as a flag with a text.
  const { plugins, statement, ...rules } = assignment;
  const { module } = context.site.module(assignment.cmid);
  // Makes one entry for each setting of a plugin, with `enabled` first. `file` with its three
  // settings gives four entries, and `onlinetext: {}` still gives one, which is what marks it as
  // enabled.
  const toConfig =
    (subtype: string) =>
    ([plugin, settings]: [string, Record<string, string>]) =>
      Object.entries({ enabled: '1', ...settings }).map(([name, value]) => ({ plugin, subtype, name, value }));
  // The spread has to come first, so that the members below replace the booleans with 0 or 1 and
  // the plain name with HTML.
  return {
    ...rules,
    name: toHtml(rules.name),
    // the app only gets the instructions when a user works on the submission
    activity: undefined,
    intro: introOf(module, context.fileUrl),
    introattachments: Object.keys(module.files ?? {}).map((name) =>
      context.site.files.describe(`${contentArea(module)}${name}`, context.fileUrl),
    ),
    submissiondrafts: Number(rules.submissiondrafts),
    requiresubmissionstatement: statement ? 1 : 0,
    submissionstatement: statement ?? '',
    teamsubmission: Number(rules.teamsubmission),
    preventsubmissionnotingroup: Number(rules.preventsubmissionnotingroup),
    blindmarking: Number(rules.blindmarking),
    revealidentities: 0,
    markingworkflow: Number(rules.markingworkflow),
    configs: [
      ...Object.entries(plugins).flatMap(toConfig('assignsubmission')),
      ...FEEDBACK.map((plugin): [string, Record<string, string>] => [plugin, {}]).flatMap(toConfig('assignfeedback')),
    ],
  };
}

export function describeSubmission(
  submission: SiteSubmission,
  assignment: SiteAssignment,
  context: CallContext,
): AddonModAssignSubmission {
  // The text is left out here, as it only travels inside the plugin for online text.
  const { id, userid, groupid, attemptnumber, status, timecreated, timemodified, timestarted } = submission;
  return {
    id,
    userid,
    groupid,
    attemptnumber,
    status,
    timecreated,
    timemodified,
    timestarted,
    plugins: Object.keys(assignment.plugins).map((type) => describePlugin(type, submission, context)),
  };
}

function describePlugin(
  type: string,
  submission: SiteSubmission,
  { site, fileUrl }: CallContext,
): AddonModAssignPlugin {
  const plugin = { type, name: NAMES[type] ?? type };
  if (type === 'onlinetext') {
    return {
      ...plugin,
      fileareas: [{ area: 'submissions_onlinetext', files: [] }],
      editorfields: [{ name: 'onlinetext', description: 'Online text', text: submission.text, format: 1 }],
    };
  }
  // Types other than text and files, such as comments, have nothing but a type and a name.
  if (type !== 'file') return plugin;
  // The folder contains the id of the submission, so each attempt lists only its own files.
  const files = site.files.list(filesArea(submission)).map(({ path }) => site.files.describe(path, fileUrl));
  return { ...plugin, fileareas: [{ area: 'submission_files', files }] };
}

/** A rubric as it is shown after grading. */
const RUBRIC = `<div class="advancedgrade"><table>
  <tr><th>Explains the arch</th><td>not at all</td><td>in part</td><td><strong>well</strong></td></tr>
  <tr><th>Draws it</th><td>not at all</td><td><strong>in part</strong></td><td>well</td></tr>
</table></div>`;

export function gradingStatusOf(assignment: SiteAssignment, grade?: SiteAssignmentGrade): string {
  // `||` also turns an empty state into "notmarked".
  if (assignment.markingworkflow) return grade?.workflowstate || 'notmarked';
  // A grade of 0 counts as graded, while -1 stands for no grade.
  return grade && grade.grade >= 0 ? 'graded' : 'notgraded';
}

/** What a user can see of the grade. */
export function describeFeedback(
  assignment: SiteAssignment,
  user: SiteUser,
  isTeacher: boolean,
  { site }: CallContext,
): object | undefined {
  const grade = gradeOf(site, assignment, user);
  // With the marking workflow, students get nothing until the state is "released". Teachers see
  // the grade in any state.
  if (!grade || (!isTeacher && assignment.markingworkflow && grade.workflowstate !== 'released')) return undefined;

  const { scale, grade: max = 100, advancedgrading } = site.module(assignment.cmid).module.grading ?? {};
  // Grades on a scale count from 1: for "poor, fair, good", a 2 reads index 1 and shows "fair".
  // Without a scale, 71 becomes "71.00 / 100.00". A grade of -1 finds nothing on a scale, and
  // without one it is replaced by "-" below.
  const display = scale ? (scale.split(',')[grade.grade - 1]?.trim() ?? '-') : `${grade.grade.toFixed(2)} / ${max}.00`;
  return {
    grade: {
      id: 1,
      assignment: assignment.id,
      userid: user.id,
      attemptnumber: grade.attemptnumber,
      timecreated: grade.timemodified,
      timemodified: grade.timemodified,
      grader: grade.grader,
      grade: grade.grade.toFixed(5),
    },
    gradefordisplay: grade.grade >= 0 ? (advancedgrading ? RUBRIC : '') + display : '-',
    gradeddate: grade.timemodified,
    plugins: [
      {
        type: 'comments',
        name: 'Feedback comments',
        fileareas: [],
        editorfields: [{ name: 'comments', description: 'Feedback comments', text: grade.comment, format: 1 }],
      },
      { type: 'file', name: 'Feedback files', fileareas: [{ area: 'feedback_files', files: [] }] },
    ],
  };
}

/** Why a user can't submit anything now, if so. */
export function reasonAgainst(
  { allowsubmissionsfromdate, cutoffdate, submissiondrafts }: SiteAssignment,
  { status }: SiteSubmission,
): string | undefined {
  if (allowsubmissionsfromdate > now()) return 'This assignment is not open yet.';
  // Here 0 must be ruled out first, since "no limit" would otherwise look like a time long past.
  // The due date plays no part, so late work is accepted until the cutoff.
  if (cutoffdate && cutoffdate < now()) return 'Submissions are closed.';
  return submissiondrafts && status === 'submitted' ? 'This work was submitted already.' : undefined;
}
