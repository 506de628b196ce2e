import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { AddonModQuizAttemptStates } from '../../constants';
import type { AddonModQuizAttempt, AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../../types';

const logger = CoreLogger.getInstance('AddonModQuizProvider');

const { IN_PROGRESS, OVERDUE, FINISHED, ABANDONED } = AddonModQuizAttemptStates;
const NAMES: Record<string, string | undefined> = {
  [IN_PROGRESS]: 'addon.mod_quiz.stateinprogress',
  [OVERDUE]: 'addon.mod_quiz.stateoverdue',
  [FINISHED]: 'addon.mod_quiz.statefinished',
  [ABANDONED]: 'addon.mod_quiz.stateabandoned',
};

/** Whether an attempt can't be gone on with. */
export function isAttemptFinished(state?: string): boolean {
  return state === FINISHED || state === ABANDONED;
}

/** Whether the last of some attempts can be gone on with. */
export function hasOpenAttempt(attempts: AddonModQuizAttemptWSData[]): boolean {
  const last = attempts.at(-1);
  return !!last && !isAttemptFinished(last.state);
}

export function getLastFinishedAttemptFromList<T extends AddonModQuizAttemptWSData>(attempts: T[] = []): T | undefined {
  return attempts.findLast(({ state }) => isAttemptFinished(state));
}

/** Empty for a state that the app doesn't know. */
export function getAttemptReadableStateName(state = ''): string {
  const name = NAMES[state];
  return name ? Translate.instant(name) : '';
}

/** The state of an attempt in one or two lines. */
export function getAttemptReadableState(quiz: AddonModQuizQuizWSData, attempt: AddonModQuizAttempt): string[] {
  if (attempt.finishedOffline) return [Translate.instant('addon.mod_quiz.finishnotsynced')];

  const lines = [getAttemptReadableStateName(attempt.state)];
  const dueDate = attempt.state === OVERDUE ? getAttemptDueDate(quiz, attempt) : 0;
  if (dueDate) lines.push(withDate('addon.mod_quiz.stateoverduedetails', dueDate));
  if (attempt.state === FINISHED)
    lines.push(withDate('addon.mod_quiz.statefinisheddetails', (attempt.timefinish ?? 0) * 1000));
  return lines.filter((line) => line);
}

/** Until when an attempt has to be submitted, in milliseconds; 0 for whenever one likes. */
export function getAttemptDueDate(quiz: AddonModQuizQuizWSData, attempt: AddonModQuizAttemptWSData): number {
  const { timelimit, timeclose, graceperiod = 0 } = quiz;
  const { timestart, state } = attempt;
  const ends = [timelimit && timestart ? timestart + timelimit : 0, timeclose ?? 0].filter((end) => end);
  if (!ends.length) return 0;

  const end = Math.min(...ends);
  if (state === IN_PROGRESS) return end * 1000;
  if (state === OVERDUE) return (end + graceperiod) * 1000;
  logger.warn(`Unexpected state when getting due date: ${state}`);
  return 0;
}

/** What to tell somebody who is about to submit. Nothing when there is no hurry. */
export function getAttemptDueDateWarning(
  quiz: AddonModQuizQuizWSData,
  attempt: AddonModQuizAttemptWSData,
): string | undefined {
  const dueDate = getAttemptDueDate(quiz, attempt);
  if (attempt.state === OVERDUE) return withDate('addon.mod_quiz.overduemustbesubmittedby', dueDate);
  return dueDate ? withDate('addon.mod_quiz.mustbesubmittedby', dueDate) : undefined;
}

/** Whether there is no time left for another save in the background. */
export function isAttemptTimeNearlyOver(quiz: AddonModQuizQuizWSData, attempt: AddonModQuizAttemptWSData): boolean {
  if (attempt.state !== IN_PROGRESS) return true;
  const dueDate = getAttemptDueDate(quiz, attempt);
  return !!dueDate && CoreSiteClock.now() + (quiz.autosaveperiod ?? 0) * 1000 >= dueDate;
}

const withDate = (key: string, time: number): string => Translate.instant(key, { $a: CoreTimeUtils.userDate(time) });
