import type { SiteModule } from '../data/courses';
import { timeOf } from '../data/dates';
import { missingRecord } from '../refusal';
import type { DemoSite } from '../site';
import { EVERY_TYPE, SHORT, TRUSS } from './contents';
import { numberPages, type PageDraft, type SiteLessonPage } from './pages';

/** A lesson with its settings, in the form that the app gets. Times are in seconds. */
export interface SiteLesson {
  id: number;
  cmid: number;
  courseid: number;
  name: string;
  intro: string;
  pages: SiteLessonPage[];
  /** Whether the points are set for each answer. */
  custom: boolean;
  minquestions: number;
  grade: number;
  /** 0 for any number. */
  maxattempts: number;
  retake: boolean;
  review: boolean;
  feedback: boolean;
  timelimit: number;
  modattempts: boolean;
  progressbar: boolean;
  ongoing: boolean;
  allowofflineattempts: boolean;
  slideshow: boolean;
  displayleft: boolean;
  password?: string;
  /** When the lesson closes. 0 for never. */
  deadline: number;
  /** Id of the course module that users must complete first. */
  dependency?: number;
  /** Id of the course module to which a link at the end leads. */
  activitylink?: number;
  /** Path of a file that is shown with the lesson. */
  media?: string;
}

type Rules = Partial<Omit<SiteLesson, 'pages'>> & { pages?: PageDraft[] };

const MINUTE = 60;

const DEFAULTS: Omit<SiteLesson, 'id' | 'cmid' | 'courseid' | 'name' | 'intro' | 'pages'> = {
  custom: false,
  minquestions: 0,
  grade: 100,
  maxattempts: 0,
  retake: true,
  review: false,
  feedback: true,
  timelimit: 0,
  modattempts: false,
  progressbar: true,
  ongoing: false,
  allowofflineattempts: true,
  slideshow: false,
  displayleft: false,
  deadline: 0,
};

/** Settings of single lessons, by course module id. */
const RULES: Record<number, Rules | undefined> = {
  231: { pages: TRUSS, modattempts: true, displayleft: true, activitylink: 232 },
  9120: { pages: EVERY_TYPE, ongoing: true, modattempts: true, activitylink: 9121 },
  9121: { custom: true, minquestions: 2, ongoing: true },
  9122: { password: 'keystone' },
  9123: { timelimit: 2 * MINUTE },
  9124: { retake: false, maxattempts: 1 },
  9125: { dependency: 9124 },
  9127: { slideshow: true, displayleft: true, media: 'arch.svg', pages: TRUSS },
  9128: { review: true, maxattempts: 3 },
  9129: { allowofflineattempts: false, feedback: false },
};

/** The lessons that were used so far, by course module id. Tests can change their settings here. */
const lessons = (): Map<number, SiteLesson> => new Map();

/** @throws SiteRefusal If there is no such lesson. */
export function findLesson(site: DemoSite, isWanted: (module: SiteModule) => boolean): SiteLesson {
  const known = site.state(lessons);
  for (const { id: courseid, sections } of site.courses) {
    const module = sections
      .flatMap(({ modules }) => modules)
      .find((candidate) => candidate.modname === 'lesson' && isWanted(candidate));
    if (!module) continue;
    if (!known.has(module.id)) known.set(module.id, makeLesson(module, courseid));
    return known.get(module.id)!;
  }
  throw missingRecord('lesson');
}

function makeLesson(module: SiteModule, courseid: number): SiteLesson {
  const { id, instance, name, description = '' } = module;
  const { pages = SHORT, ...rules } = RULES[id] ?? {};
  return {
    ...DEFAULTS,
    id: instance,
    cmid: id,
    courseid,
    name,
    intro: description,
    deadline: timeOf(module, 'Closed'),
    ...rules,
    pages: numberPages(pages, id * 1000),
  };
}
