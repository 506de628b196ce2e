/*
 * Turns the user data of an attempt into a score, the scores of several attempts into the grade of
 * the package, and that grade into text. Settings may arrive as text and are converted before they
 * are compared. Where no grade can be given, the calculation returns -1, which the formatting
 * shows as none.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { AddonModScormGradedAttempt as Graded, AddonModScormGradeMethod as Method } from '../../constants';
import type { AddonModScormAttemptGrade, AddonModScormRecord, AddonModScormUserDataMap } from '../../types';

/** What it says instead of a grade. */
const NO_GRADE = -1;

const METHOD_TEXTS: Record<number, string | undefined> = {
  [Method.SCOES]: 'gradescoes',
  [Method.HIGHEST]: 'gradehighest',
  [Method.AVERAGE]: 'gradeaverage',
  [Method.SUM]: 'gradesum',
};
const GRADED_TEXTS: Record<number, string | undefined> = {
  [Graded.HIGHEST]: 'highestattempt',
  [Graded.AVERAGE]: 'averageattempt',
  [Graded.FIRST]: 'firstattempt',
  [Graded.LAST]: 'lastattempt',
};

export function gradeAttempt(
  { grademethod, scormtype }: AddonModScormRecord,
  num: number,
  data: AddonModScormUserDataMap,
): AddonModScormAttemptGrade {
  const parts = Object.values(data).map(({ userdata }) => userdata);
  const done = parts.filter(({ status }) => status === 'completed' || status === 'passed').length;
  // For type `sco` a numeric 0 counts as a score, else it is dropped: 50 and 0 average to 25 or to
  // 50. The text `'0'` is truthy and counts either way. Text that isn't a number becomes 0.
  const scores = parts
    .map(({ score_raw: score }) => score ?? undefined)
    .filter((score) => score || (scormtype === 'sco' && score !== undefined))
    .map((score) => parseFloat(String(score)) || 0);
  // The 0 keeps an empty list from giving -Infinity.
  const highest = Math.max(0, ...scores);
  const sum = scores.reduce((total, score) => total + score, 0);

  const scoreBy = (): number => {
    switch (Number(grademethod)) {
      case Method.SCOES:
        return done;
      case Method.AVERAGE:
        return scores.length ? sum / scores.length : 0;
      case Method.SUM:
        return sum;
      default:
        return highest;
    }
  };
  return { num, score: grademethod === undefined ? highest : scoreBy(), hasCompletedPassedSCO: done > 0 };
}

/** @param attempts Those that the site has, by number. */
export function calculateScormGrade(
  { whatgrade }: AddonModScormRecord,
  attempts: Record<number, AddonModScormAttemptGrade>,
): number {
  // Sorted by number, because the last attempt is taken from the end.
  const all = Object.values(attempts).sort((a, b) => a.num - b.num);
  const scores = all.map(({ score }) => score);
  // Also keeps the average below from dividing by zero.
  if (!all.length || whatgrade === undefined) return NO_GRADE;

  // Strictly attempt number 1, not the lowest one there is; it may be missing.
  const first = (attempts[1] as AddonModScormAttemptGrade | undefined)?.score ?? NO_GRADE;
  switch (Number(whatgrade)) {
    case Graded.FIRST:
      return first;
    case Graded.LAST:
      // With 40 in a completed attempt 1 and 90 in an unfinished attempt 2, the grade is 40.
      return all.filter(({ hasCompletedPassedSCO }) => hasCompletedPassedSCO).at(-1)?.score ?? first;
    case Graded.HIGHEST:
      return Math.max(0, ...scores);
    case Graded.AVERAGE:
      return Math.round(scores.reduce((total, score) => total + score, 0) / scores.length);
    default:
      return NO_GRADE;
  }
}

export function formatGrade({ grademethod, maxgrade }: AddonModScormRecord, grade?: number): string {
  if (grade === undefined || grade === NO_GRADE) return Translate.instant('core.none');
  // A count of parts is no share of `maxgrade`, and without a maximum there is nothing to divide
  // by.
  if (Number(grademethod) === Method.SCOES || !maxgrade) return String(grade);
  return Translate.instant('core.percentagenumber', { $a: CoreTextUtils.roundToDecimals((grade / maxgrade) * 100, 2) });
}

/** How the grade comes about: with one attempt only, what of it counts, else which attempts. */
export function getScormGradeMethod({ maxattempt, grademethod, whatgrade }: AddonModScormRecord): string {
  const text = Number(maxattempt) === 1 ? METHOD_TEXTS[Number(grademethod)] : GRADED_TEXTS[Number(whatgrade)];
  return text ? Translate.instant(`addon.mod_scorm.${text}`) : '';
}

export function countAttemptsLeft({ maxattempt }: AddonModScormRecord, made: unknown): number {
  // No limit, so the result can still be compared as a number.
  if (!maxattempt) return Number.MAX_VALUE;
  const count = parseInt(String(made), 10);
  return isNaN(count) ? -1 : Math.max(0, maxattempt - count);
}
