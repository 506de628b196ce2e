import { contentArea } from '../data/course-files';
import type { SiteModule } from '../data/courses';
import { timeOf } from '../data/dates';
import { groups, type SiteGroup } from '../data/groups';
import type { SiteUser } from '../data/users';
import { missingRecord } from '../refusal';
import type { DemoSite } from '../site';

/** An assignment with its settings. Times are in seconds, and 0 means that there is no limit. */
export interface SiteAssignment {
  id: number;
  cmid: number;
  course: number;
  name: string;
  /** The types of submission, such as files, with their settings. */
  plugins: Record<string, Record<string, string>>;
  allowsubmissionsfromdate: number;
  duedate: number;
  cutoffdate: number;
  timelimit: number;
  /** -1 for any number. */
  maxattempts: number;
  attemptreopenmethod: 'none' | 'manual' | 'untilpass';
  submissiondrafts: boolean;
  /** A statement that users must accept when they submit. */
  statement?: string;
  teamsubmission: boolean;
  preventsubmissionnotingroup: boolean;
  blindmarking: boolean;
  markingworkflow: boolean;
  /** Instructions that are shown while a user works on the submission. */
  activity: string;
  /** Whether there are submissions from the start. */
  hasClassWork: boolean;
}

const MINUTE = 60;
const TEXT = { onlinetext: {} };
const FILES = { file: { maxfilesubmissions: '3', maxsubmissionsizebytes: '10485760', filetypeslist: '' } };
const STATEMENT = '<p>This is my own work, except where I say whose it is.</p>';

const DEFAULTS: Omit<
  SiteAssignment,
  'id' | 'cmid' | 'course' | 'name' | 'allowsubmissionsfromdate' | 'duedate' | 'cutoffdate'
> = {
  plugins: { ...TEXT, ...FILES },
  timelimit: 0,
  maxattempts: 1,
  attemptreopenmethod: 'none',
  submissiondrafts: false,
  teamsubmission: false,
  preventsubmissionnotingroup: false,
  blindmarking: false,
  markingworkflow: false,
  activity: '',
  hasClassWork: false,
};

/** Settings of single assignments, by course module id. */
const RULES: Record<number, Partial<SiteAssignment> | undefined> = {
  224: { plugins: { ...FILES, ...TEXT, comments: {} } },
  9000: { plugins: TEXT, submissiondrafts: true },
  9001: { plugins: FILES },
  9002: { plugins: { ...TEXT, ...FILES, comments: {} }, submissiondrafts: true, statement: STATEMENT },
  9003: {
    plugins: TEXT,
    timelimit: 10 * MINUTE,
    activity: '<p>Explain in a few sentences why a bridge of stone needs no mortar.</p>',
  },
  9004: { plugins: TEXT, teamsubmission: true, submissiondrafts: true },
  9005: { plugins: TEXT, blindmarking: true, hasClassWork: true },
  9006: { plugins: TEXT, maxattempts: 3, attemptreopenmethod: 'manual', submissiondrafts: true, hasClassWork: true },
  9007: { plugins: { ...TEXT, ...FILES, comments: {} }, hasClassWork: true },
  9008: { plugins: TEXT, hasClassWork: true },
  9009: { plugins: { onlinetext: { wordlimitenabled: '1', wordlimit: '20' } } },
  9010: { plugins: TEXT },
  9011: { plugins: {} },
  9012: { plugins: TEXT, hasClassWork: true },
  9013: { plugins: { ...TEXT, sketchpad: {} } },
  9014: { plugins: TEXT, markingworkflow: true, hasClassWork: true },
  9015: { plugins: TEXT, statement: STATEMENT },
};

export const now = (): number => Math.floor(Date.now() / 1000);

function toAssignment(course: number, module: SiteModule): SiteAssignment {
  const { id, instance, name } = module;
  return {
    ...DEFAULTS,
    id: instance,
    cmid: id,
    course,
    name,
    allowsubmissionsfromdate: timeOf(module, 'Opened'),
    duedate: timeOf(module, 'Due'),
    cutoffdate: timeOf(module, 'Submissions close'),
    ...RULES[id],
  };
}

/** The assignments of a course. Created anew at each call, as tests can change the modules. */
export function assignmentsOf(site: DemoSite, courseId: number): SiteAssignment[] {
  const modules = site.courses.find(({ id }) => id === courseId)?.sections.flatMap((section) => section.modules) ?? [];
  return modules.filter(({ modname }) => modname === 'assign').map((module) => toAssignment(courseId, module));
}

/** @throws SiteRefusal If there is no assignment with this instance id. */
export function findAssignment(site: DemoSite, id: number): SiteAssignment {
  for (const course of site.courses) {
    const found = assignmentsOf(site, course.id).find((assignment) => assignment.id === id);
    if (found) return found;
  }
  throw missingRecord('assign');
}

export const groupsOf = (site: DemoSite, { course }: SiteAssignment, { username }: SiteUser): SiteGroup[] =>
  site.state(groups).filter(({ courseid, members }) => courseid === course && members.includes(username));

/** The group for which a user submits. 0 for the default group of users who are in no group or in several. */
export function teamOf(site: DemoSite, assignment: SiteAssignment, user: SiteUser): number {
  const own = groupsOf(site, assignment, user);
  return own.length === 1 ? own[0].id : 0;
}

export const introOf = (module: SiteModule, fileUrl: (path: string) => string): string =>
  (module.description ?? '').replaceAll('@@PLUGINFILE@@/', fileUrl(contentArea(module)));
