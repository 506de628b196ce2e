import type { SiteUser } from '../data/users';
import { type QuestionAttempt, startQuestion } from '../questions/attempt';
import { placeFor } from '../questions/place';
import type { Fields } from '../questions/question-type';
import { missingRecord, SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';
import { addOldAttempts } from './old-attempts';
import type { SiteQuiz } from './quizzes';

/** An attempt at a quiz. Times are in seconds. */
export interface SiteAttempt {
  id: number;
  quiz: SiteQuiz;
  user: SiteUser;
  /** 1 for the first attempt of the user. */
  number: number;
  /** Id that all questions of the attempt share. */
  usage: number;
  state: 'inprogress' | 'overdue' | 'finished' | 'abandoned';
  isPreview: boolean;
  started: number;
  finished: number;
  modified: number;
  page: number;
  /** The questions in the order of their slots, which begin at 1. */
  questions: QuestionAttempt[];
}

/** Answers are still accepted for this number of seconds after the end, as sending them takes time. */
const TOLERANCE = 60;

const FIRST_ID = 500;

const attempts = (): { all: SiteAttempt[]; hasBegun: boolean } => ({ all: [], hasBegun: false });

/** The attempts at all quizzes. Some exist from the start. */
function attemptsOf(site: DemoSite): SiteAttempt[] {
  const state = site.state(attempts);
  if (!state.hasBegun) {
    state.hasBegun = true;
    addOldAttempts(site);
  }
  return state.all;
}

export const now = (): number => Math.floor(Date.now() / 1000);

export const isOver = ({ state }: SiteAttempt): boolean => state === 'finished' || state === 'abandoned';

/** The attempts of a user at a quiz, the latest one last. Attempts whose time has run out since are finished first. */
export function attemptsAt(site: DemoSite, quiz: SiteQuiz, user: SiteUser): SiteAttempt[] {
  const found = attemptsOf(site).filter((attempt) => attempt.quiz === quiz && attempt.user.id === user.id);
  found.forEach((attempt) => closeInTime(attempt));
  return found;
}

/** @throws SiteRefusal If there is no such attempt, or if the user can't open it. */
export function findAttempt(site: DemoSite, id: number, mayOpen: (attempt: SiteAttempt) => boolean): SiteAttempt {
  const attempt = attemptsOf(site).find((candidate) => candidate.id === id);
  if (!attempt) throw missingRecord('quiz_attempts');
  if (!mayOpen(attempt)) throw new SiteRefusal('notyourattempt', 'This is not your attempt!');
  closeInTime(attempt);
  return attempt;
}

export function startAttempt(site: DemoSite, quiz: SiteQuiz, user: SiteUser, isPreview: boolean): SiteAttempt {
  const all = attemptsOf(site);
  const id = FIRST_ID + all.length;
  const usage = id + 1000;
  const attempt: SiteAttempt = {
    id,
    quiz,
    user,
    usage,
    isPreview,
    number: attemptsAt(site, quiz, user).length + 1,
    state: 'inprogress',
    page: 0,
    started: now(),
    modified: now(),
    finished: 0,
    questions: quiz.pages
      .flat()
      .map((name, index) =>
        startQuestion(name, quiz.preferredbehaviour, `q${usage}:${index + 1}_`, placeFor(site, user)),
      ),
  };
  all.push(attempt);
  return attempt;
}

/** When the time of an attempt ends. 0 for never. */
export function endOf({ quiz, started }: SiteAttempt): number {
  const ends = [quiz.timelimit && started + quiz.timelimit, quiz.timeclose].filter((end) => end);
  return ends.length ? Math.min(...ends) : 0;
}

/** The slots of each page. */
export function slotsByPage({ pages }: SiteQuiz): number[][] {
  let slot = 0;
  return pages.map((names) => names.map(() => ++slot));
}

/** Stores answers, without carrying out the actions of buttons. */
export function saveAnswers(attempt: SiteAttempt, fields: Fields): void {
  checkOpen(attempt);
  attempt.questions.forEach((question) => question.checkSequence(fields));
  attempt.questions.forEach((question) => question.save(fields));
  attempt.modified = now();
}

/** Stores answers and carries out the actions of buttons. With `finish`, submits the whole attempt. */
export function processAnswers(attempt: SiteAttempt, fields: Fields, finish: boolean, timeUp: boolean): void {
  checkOpen(attempt);
  const end = endOf(attempt);
  const isLate = end > 0 && now() >= end;
  if (!isLate || now() <= end + TOLERANCE || (attempt.state === 'overdue' && finish)) {
    attempt.questions.forEach((question) => question.checkSequence(fields));
    if (attempt.state === 'inprogress') attempt.questions.forEach((question) => question.process(fields));
  }
  attempt.modified = now();
  if (finish) finishAttempt(attempt);
  else if (timeUp || isLate) endTime(attempt);
}

/** The total mark. Null while the attempt is not finished, or if a teacher has to grade a part of it. */
export function marksOf(attempt: SiteAttempt): number | null {
  if (attempt.state !== 'finished') return null;
  const marks = attempt.questions.map((question) => question.mark);
  return marks.some((mark) => mark === null) ? null : marks.reduce<number>((sum, mark) => sum + mark!, 0);
}

export const bestMarksOf = ({ pages, preferredbehaviour }: SiteQuiz): number =>
  pages.flat().reduce((sum, name) => sum + startQuestion(name, preferredbehaviour, '').maxMark, 0);

export function gradeOf(attempt: SiteAttempt): number | null {
  const marks = marksOf(attempt);
  const best = bestMarksOf(attempt.quiz);
  return marks === null || !best ? null : (marks / best) * attempt.quiz.grade;
}

function checkOpen(attempt: SiteAttempt): void {
  if (isOver(attempt)) throw new SiteRefusal('attemptalreadyclosed', 'This attempt has already been finished.');
}

/** If the time of an attempt has run out, finishes it or handles it as the quiz requires. */
function closeInTime(attempt: SiteAttempt): void {
  const end = endOf(attempt);
  if (!isOver(attempt) && end && now() > end + TOLERANCE * Number(attempt.state === 'inprogress')) endTime(attempt);
}

function endTime(attempt: SiteAttempt): void {
  const {
    quiz: { graceperiod },
  } = attempt;
  const end = endOf(attempt);
  if (!graceperiod) finishAttempt(attempt);
  else if (now() > end + graceperiod) attempt.state = 'abandoned';
  else attempt.state = 'overdue';
}

function finishAttempt(attempt: SiteAttempt): void {
  attempt.questions.forEach((question) => question.finish());
  attempt.state = 'finished';
  attempt.finished = now();
}
