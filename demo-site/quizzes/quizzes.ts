import type { SiteModule } from '../data/courses';
import { timeOf } from '../data/dates';
import { EVERY_TYPE, MARKED_AT_ONCE, TEN_TO_A_PAGE } from '../questions/bank';
import { missingRecord } from '../refusal';
import type { DemoSite } from '../site';

/** A quiz with its settings. Times are in seconds. */
export interface SiteQuiz {
  id: number;
  cmid: number;
  courseid: number;
  name: string;
  intro: string;
  /** Names of the questions, page by page. */
  pages: string[][];
  preferredbehaviour: string;
  /** Number of allowed attempts. 0 for any number. */
  attempts: number;
  /** The maximum grade. */
  grade: number;
  /** When the quiz opens. 0 means that there is no limit, as for the closing time below. */
  timeopen: number;
  timeclose: number;
  /** 0 for no time limit. */
  timelimit: number;
  /** How long an attempt can still be submitted after its time has ended. */
  graceperiod: number;
  navmethod: 'free' | 'sequential';
  allowofflineattempts: boolean;
  password?: string;
  /** Minimum time between two attempts. */
  delay: number;
  autosaveperiod: number;
  /** Whether users can review their finished attempts. */
  hasReview: boolean;
  /** Names of access rules, except for those that result from the other settings. */
  furtherRules: string[];
}

const MINUTE = 60;

/** Five questions for all quizzes that have no others. */
const SHORT = [
  ['beam', 'stone', 'longest'],
  ['arches', 'span'],
];

const DEFAULTS: Omit<SiteQuiz, 'id' | 'cmid' | 'courseid' | 'name' | 'intro'> = {
  pages: SHORT,
  preferredbehaviour: 'deferredfeedback',
  attempts: 0,
  grade: 10,
  timeopen: 0,
  timeclose: 0,
  timelimit: 0,
  graceperiod: 0,
  navmethod: 'free',
  allowofflineattempts: false,
  delay: 0,
  autosaveperiod: 60,
  hasReview: true,
  furtherRules: [],
};

/** Settings of single quizzes, by course module id. */
const RULES: Record<number, Partial<SiteQuiz> | undefined> = {
  213: {
    attempts: 2,
    pages: [
      ['beam', 'stone', 'longest'],
      ['arches', 'span', 'inline'],
      ['load', 'calculated', 'length', 'roman'],
    ],
  },
  254: { attempts: 1, timelimit: 45 * MINUTE },
  9080: { pages: [SHORT.flat()] },
  9082: { navmethod: 'sequential' },
  9083: { allowofflineattempts: true },
  9084: { timelimit: 10 * MINUTE },
  9085: { timelimit: MINUTE, graceperiod: MINUTE },
  9086: { password: 'keystone' },
  9087: { attempts: 2, delay: 10 * MINUTE },
  9088: { pages: EVERY_TYPE },
  9089: { pages: EVERY_TYPE, allowofflineattempts: true },
  9091: { pages: [] },
  9092: { furtherRules: ['quizaccess_proctor'] },
  9093: { pages: MARKED_AT_ONCE, preferredbehaviour: 'interactive' },
  9094: { pages: MARKED_AT_ONCE, preferredbehaviour: 'immediatefeedback' },
  9095: { pages: MARKED_AT_ONCE, preferredbehaviour: 'adaptive' },
  9096: { pages: MARKED_AT_ONCE, preferredbehaviour: 'deferredcbm' },
  9097: { pages: MARKED_AT_ONCE, preferredbehaviour: 'immediatecbm' },
  9098: { pages: TEN_TO_A_PAGE, allowofflineattempts: true },
  9502: { allowofflineattempts: true },
};

/** The quizzes that were used so far, by course module id. Tests can change their settings here. */
const quizzes = (): Map<number, SiteQuiz> => new Map();

/** @throws SiteRefusal If there is no such quiz. */
export function findQuiz(site: DemoSite, isWanted: (module: SiteModule) => boolean): SiteQuiz {
  const known = site.state(quizzes);
  for (const { id: courseid, sections } of site.courses) {
    const module = sections
      .flatMap(({ modules }) => modules)
      .find((candidate) => candidate.modname === 'quiz' && isWanted(candidate));
    if (!module) continue;
    if (!known.has(module.id)) known.set(module.id, makeQuiz(module, courseid));
    return known.get(module.id)!;
  }
  throw missingRecord('quiz');
}

function makeQuiz(module: SiteModule, courseid: number): SiteQuiz {
  const { id, instance, name, description = '' } = module;
  return {
    ...DEFAULTS,
    id: instance,
    cmid: id,
    courseid,
    name,
    intro: description,
    timeopen: timeOf(module, 'Opens', 'Opened'),
    timeclose: timeOf(module, 'Closes', 'Closed'),
    ...RULES[id],
  };
}

/** The access rules of a quiz. Some of them have a text for users. */
export function accessRules(quiz: SiteQuiz): { name: string; text?: string }[] {
  const { attempts, timeopen, timeclose, timelimit, password, delay, allowofflineattempts, furtherRules } = quiz;
  const isOpen = timeopen * 1000 < Date.now();
  const dates = [
    timeopen && `This quiz ${isOpen ? 'opened' : 'opens'} on ${readable(timeopen)}.`,
    timeclose && `It closes on ${readable(timeclose)}.`,
  ];
  return [
    ...(attempts ? [{ name: 'quizaccess_numattempts', text: `Attempts allowed: ${attempts}` }] : []),
    ...(timeopen || timeclose
      ? [{ name: 'quizaccess_openclosedate', text: dates.filter((text) => text).join(' ') }]
      : []),
    ...(timelimit ? [{ name: 'quizaccess_timelimit', text: `Time limit: ${timelimit / MINUTE} min` }] : []),
    ...(password ? [{ name: 'quizaccess_password', text: 'To attempt this quiz you need to know its password.' }] : []),
    ...(delay ? [{ name: 'quizaccess_delaybetweenattempts' }] : []),
    ...(allowofflineattempts ? [{ name: 'quizaccess_offlineattempts' }] : []),
    ...furtherRules.map((name) => ({ name })),
  ];
}

const readable = (seconds: number): string =>
  new Date(seconds * 1000).toLocaleString('en-GB', { dateStyle: 'full', timeStyle: 'short' });
