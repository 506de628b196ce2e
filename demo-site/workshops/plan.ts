/*
 * Builds the plan of a workshop: its five phases in a fixed order, each with the tasks of the user
 * and, for teachers, a link that switches to it. `describePlan` takes the tasks from either the
 * teacher's or the student's function, which return them by phase, and phases without an entry get
 * an empty list. No progress is stored: the state of a task follows from the current phase and
 * from what `workAt` returns. This relies on phase numbers that grow in the order of the phases.
 */
import type { SiteUser } from '../data/users';
import type { DemoSite } from '../site';
import { workAt } from './work';
import { ASSESSMENT, CLOSED, EVALUATION, SETUP, type SiteWorkshop, SUBMISSION } from './workshops';

interface Task {
  code: string;
  title: string;
  link: string;
  details: string;
  /**
   * "1" for completed tasks, "" for missed ones, null for open ones, and "info" for entries that only give information.
   */
  completed: string | null;
}

/**
 * Links to this path carry `cmid` and `phase`, the two parameters that `switchPhase` reads.
 */
export const SWITCH_PHASE_PATH = '/mod/workshop/switchphase.php';

const TITLES: Record<number, string> = {
  [SETUP]: 'Set-up',
  [SUBMISSION]: 'Submissions',
  [ASSESSMENT]: 'Assessments',
  [EVALUATION]: 'Evaluation of the grades',
  [CLOSED]: 'Closed',
};

/** The tasks of a user in each phase. */
export function describePlan(site: DemoSite, workshop: SiteWorkshop, user: SiteUser, isTeacher: boolean) {
  const switchTo = (phase: number): string => `${site.url}${SWITCH_PHASE_PATH}?cmid=${workshop.cmid}&phase=${phase}`;
  const tasksOf = isTeacher ? teacherTasks(site, workshop) : studentTasks(site, workshop, user);
  // The current phase has no action, and students don't get any at all.
  return {
    phases: [SETUP, SUBMISSION, ASSESSMENT, EVALUATION, CLOSED].map((code) => ({
      code,
      title: TITLES[code],
      active: code === workshop.phase,
      tasks: tasksOf[code] ?? [],
      actions:
        isTeacher && code !== workshop.phase
          ? [{ type: 'switchphase', label: 'Switch to this phase', url: switchTo(code), method: 'get' }]
          : [],
    })),
    examples: [],
  };
}

const task = (code: string, title: string, completed: string | null, details = '', link = ''): Task => ({
  code,
  title,
  completed,
  details,
  link,
});

/** A task counts as missed when its phase is over. */
const stateOf = (isDone: boolean, { phase }: SiteWorkshop, taskPhase: number): string | null =>
  isDone ? '1' : phase > taskPhase ? '' : null;

/**
 * The task to assess others only appears once the user has been made a reviewer. With two
 * assessments, one of them answered, it says "total: 2" and "to do: 1"; it is open during the
 * assessment phase and missed afterwards.
 */
function studentTasks(site: DemoSite, workshop: SiteWorkshop, { id }: SiteUser): Record<number, Task[]> {
  const { submissions, assessments } = workAt(site, workshop);
  const own = assessments.filter(({ reviewerid }) => reviewerid === id);
  const left = own.filter(({ answers }) => !answers).length;
  const hasSubmitted = submissions.some(({ authorid }) => authorid === id);
  return {
    [SUBMISSION]: [task('submit', 'Submit your work', stateOf(hasSubmitted, workshop, SUBMISSION))],
    [ASSESSMENT]: own.length
      ? [
          task(
            'assesspeers',
            'Assess the work of others',
            stateOf(!left, workshop, ASSESSMENT),
            `<p>total: ${own.length}<br>to do: ${left}</p>`,
          ),
        ]
      : [],
    [EVALUATION]: [task('evaluateinfo', 'Please wait until the teacher is ready', 'info')],
  };
}

/**
 * The numbers here are those of the whole class, not of the teacher who asks.
 */
function teacherTasks(site: DemoSite, workshop: SiteWorkshop): Record<number, Task[]> {
  const { submissions, assessments } = workAt(site, workshop);
  const expected = workshop.course.students.length;
  const { cmid } = workshop;
  const editPage = (name: string): string => `${site.url}/mod/workshop/${name}.php?cmid=${cmid}`;
  // Only the allocation can be missed, namely when a later phase begins without assessments. The
  // form counts as written once the set-up is over, and the grades count as calculated once the
  // evaluation begins, so both go straight from open to done. Tasks with a fixed null stay open in
  // every phase.
  return {
    [SETUP]: [
      task('intro', 'Describe the workshop', '1', '', `${site.url}/course/modedit.php?update=${cmid}`),
      task(
        'editform',
        'Write the assessment form',
        stateOf(workshop.phase > SETUP, workshop, SETUP),
        '',
        editPage('editform'),
      ),
      task('prepareexamples', 'Prepare examples', null),
    ],
    [SUBMISSION]: [
      task(
        'allocate',
        'Say who assesses what',
        stateOf(assessments.length > 0, workshop, SUBMISSION),
        `<p>expected: ${expected}<br>submitted: ${submissions.length}</p>`,
        editPage('allocation'),
      ),
    ],
    [EVALUATION]: [
      task(
        'calculatesubmissiongrade',
        'Calculate the grades for submissions',
        stateOf(workshop.phase >= EVALUATION, workshop, EVALUATION),
      ),
      task('conclusion', 'Write a conclusion', null, '', `${site.url}/course/modedit.php?update=${cmid}`),
    ],
  };
}
