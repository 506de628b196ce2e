import { contentArea } from '../data/course-files';
import type { SiteCourse, SiteModule } from '../data/courses';
import { toHtml } from '../escape';
import { missingRecord } from '../refusal';
import type { DemoSite } from '../site';

/** The numbers that sites use for the phases. */
export const SETUP = 10;
export const SUBMISSION = 20;
export const ASSESSMENT = 30;
export const EVALUATION = 40;
export const CLOSED = 50;

/** Whether submissions can or must have a text, and the same for files. */
const DISABLED = 0;
const AVAILABLE = 1;
const REQUIRED = 2;

/** A workshop with its settings. */
export interface SiteWorkshop {
  id: number;
  cmid: number;
  course: SiteCourse;
  name: string;
  phase: number;
  strategy: string;
  /** The maximum grades for a submission and for assessing others. */
  grade: number;
  gradinggrade: number;
  submissiontypetext: number;
  submissiontypefile: number;
  nattachments: number;
  overallfeedbackmode: number;
  overallfeedbackfiles: number;
}

type Rules = Omit<SiteWorkshop, 'id' | 'cmid' | 'course' | 'name'>;

const DEFAULTS: Rules = {
  phase: ASSESSMENT,
  strategy: 'comments',
  grade: 80,
  gradinggrade: 20,
  submissiontypetext: AVAILABLE,
  submissiontypefile: AVAILABLE,
  nattachments: 2,
  overallfeedbackmode: 1,
  overallfeedbackfiles: 1,
};

/** Settings of single workshops, by course module id. */
const RULES: Record<number, Partial<Rules> | undefined> = {
  233: { phase: SETUP, strategy: 'rubric' },
  9160: { phase: SETUP },
  9161: { phase: SUBMISSION, strategy: 'rubric' },
  9162: { strategy: 'accumulative', overallfeedbackmode: 2 },
  9163: { strategy: 'comments' },
  9164: { strategy: 'numerrors', overallfeedbackfiles: 0 },
  9165: {
    strategy: 'rubric',
    overallfeedbackmode: 0,
    submissiontypetext: REQUIRED,
    submissiontypefile: DISABLED,
    nattachments: 0,
  },
  9166: { phase: EVALUATION, strategy: 'accumulative' },
  9167: { phase: CLOSED, strategy: 'rubric' },
  9168: { strategy: 'stars' },
  9169: { phase: SUBMISSION, submissiontypetext: DISABLED, submissiontypefile: REQUIRED, nattachments: 1 },
  9510: { phase: SUBMISSION },
};

const changedRules = (): Map<number, Partial<Rules>> => new Map();

/**
 * The workshops of a course. Created anew at each call, as tests can change the modules, but changed settings are kept.
 */
export function workshopsOf(site: DemoSite, course: SiteCourse): SiteWorkshop[] {
  const modules = course.sections.flatMap((section) => section.modules).filter(({ modname }) => modname === 'workshop');
  return modules.map(({ id, instance, name }) => ({
    ...DEFAULTS,
    id: instance,
    cmid: id,
    course,
    name,
    ...RULES[id],
    ...site.state(changedRules).get(id),
  }));
}

/** Changes settings of a workshop, for example when a teacher switches the phase. */
export function changeWorkshop(site: DemoSite, cmid: number, rules: Partial<Rules>): void {
  const changed = site.state(changedRules);
  changed.set(cmid, { ...changed.get(cmid), ...rules });
}

/** @throws SiteRefusal If there is no workshop with this instance id. */
export function findWorkshop(site: DemoSite, id: number): SiteWorkshop {
  for (const course of site.courses) {
    const found = workshopsOf(site, course).find((workshop) => workshop.id === id);
    if (found) return found;
  }
  throw missingRecord('workshop');
}

export function describeWorkshop(workshop: SiteWorkshop, module: SiteModule, fileUrl: (path: string) => string) {
  const { course, cmid, ...record } = workshop;
  return {
    ...record,
    name: toHtml(record.name),
    course: course.id,
    coursemodule: cmid,
    introformat: 1,
    introfiles: [],
    gradedecimals: 0,
    useexamples: false,
    examplesmode: 0,
    intro: (module.description ?? '').replaceAll('@@PLUGINFILE@@/', fileUrl(contentArea(module))),
    maxbytes: 10_485_760,
    submissionfiletypes: '',
    overallfeedbackmaxbytes: 1_048_576,
    overallfeedbackfiletypes: '',
    instructauthors:
      '<p>Write for somebody who has never seen a bridge. Five sentences are enough, and a drawing helps.</p>',
    instructauthorsfiles: [],
    instructreviewers: '<p>Read it twice. Say first what you like, then what you would change.</p>',
    instructreviewersfiles: [],
    conclusion:
      '<p>You have read each other well. Look at what others said of your work, and keep the best of it for the next time.</p>',
    conclusionfiles: [],
  };
}
