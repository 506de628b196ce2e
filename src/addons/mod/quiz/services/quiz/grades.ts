import { isSafeNumber } from '@/core/constants';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModQuizGradeMethods } from '../../constants';
import type { AddonModQuizQuizWSData } from '../../types';

/** What is less counts as nothing: sites store grades with five decimals. */
const SMALLEST_GRADE = 0.000005;

const METHODS: Record<number, string | undefined> = {
  [AddonModQuizGradeMethods.HIGHEST_GRADE]: 'addon.mod_quiz.gradehighest',
  [AddonModQuizGradeMethods.AVERAGE_GRADE]: 'addon.mod_quiz.gradeaverage',
  [AddonModQuizGradeMethods.FIRST_ATTEMPT]: 'addon.mod_quiz.attemptfirst',
  [AddonModQuizGradeMethods.LAST_ATTEMPT]: 'addon.mod_quiz.attemptlast',
};

/** A grade as people write it, or that there is none yet. */
export function formatGrade(grade?: number | null, decimals?: number): string {
  if (!isSafeNumber(grade) || grade === -1) return Translate.instant('addon.mod_quiz.notyetgraded');
  return CoreUtils.formatFloat(CoreTextUtils.roundToDecimals(grade, decimals));
}

/** How many decimals the marks of questions have. */
export function getGradeDecimals(quiz: AddonModQuizQuizWSData): number {
  quiz.questiondecimalpoints ??= -1;
  return quiz.questiondecimalpoints === -1 ? (quiz.decimalpoints ?? 1) : quiz.questiondecimalpoints;
}

/**
 * Turns a sum of marks into a grade of the quiz. Nothing without marks.
 *
 * @param format Whether to write it for people, with the decimals of a grade or those of a "question"; else it is a
 * plain number.
 */
export function rescaleGrade(
  rawGrade: string | number | undefined | null,
  quiz: AddonModQuizQuizWSData,
  format: boolean | 'question' = true,
): string | undefined {
  const raw = parseFloat(String(rawGrade));
  if (isNaN(raw)) return undefined;

  const { grade, sumgrades, decimalpoints } = quiz;
  const rescaled = sumgrades && sumgrades >= SMALLEST_GRADE ? (raw * (grade ?? 0)) / sumgrades : 0;
  if (!format) return String(rescaled);
  return formatGrade(rescaled, format === 'question' ? getGradeDecimals(quiz) : (decimalpoints ?? 1));
}

export function quizHasGrades({ grade, sumgrades }: AddonModQuizQuizWSData): boolean {
  return (grade ?? 0) >= SMALLEST_GRADE && (sumgrades ?? 0) >= SMALLEST_GRADE;
}

/** The name of a grading method; empty for one that the app doesn't know. */
export function getQuizGradeMethod(method?: number | string): string {
  const key = METHODS[parseInt(String(method), 10)];
  return key ? Translate.instant(key) : '';
}
