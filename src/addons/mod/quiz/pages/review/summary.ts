/*
 * Turns the site's review of an attempt into texts that are ready to show. An unfinished attempt
 * gets its state and nothing more. For a finished one, summarizeReview works out the times and
 * passes on the additional data, and getMarks adds mark and grade if the review options and the
 * quiz allow them. Fields left undefined mean that there is nothing to show.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { AddonModQuizAttemptStates, AddonModQuizMarksDisplay } from '../../constants';
import { AddonModQuiz } from '../../services/quiz';
import type {
  AddonModQuizCombinedReviewOptions,
  AddonModQuizGetAttemptReviewWSResponse,
  AddonModQuizQuizWSData,
  AddonModQuizReviewItem,
} from '../../types';

/**
 * Attempts may take so many seconds longer than the time limit without counting as overdue. Sites give the same time to
 * those who submit in the last second.
 */
const OVERTIME_TOLERANCE = 60;

/** What the review says of the attempt as a whole. */
export interface AddonModQuizReviewSummary {
  readableState: string;
  showCompleted: boolean;
  timeTaken?: string;
  overTime?: string;
  readableMark?: string;
  readableGrade?: string;
  additionalData: AddonModQuizReviewItem[];
}

export function summarizeReview(
  quiz: AddonModQuizQuizWSData,
  review: AddonModQuizGetAttemptReviewWSResponse,
  { someoptions }: AddonModQuizCombinedReviewOptions,
): AddonModQuizReviewSummary {
  const { state, timestart = 0, timefinish = 0 } = review.attempt;
  const readableState = AddonModQuiz.getAttemptReadableStateName(state);
  if (state !== AddonModQuizAttemptStates.FINISHED) return { readableState, showCompleted: false, additionalData: [] };

  const seconds = timefinish - timestart;
  const { timelimit = 0 } = quiz;
  // With a limit of 600 seconds, an attempt of 660 is not over yet. One of 700 is, and its
  // overtime is 100 seconds, counted from the limit and not from the end of the tolerance. A limit
  // of 0 means none.
  const isOver = timelimit > 0 && seconds > timelimit + OVERTIME_TOLERANCE;
  // If the option is missing, Number gives NaN, the comparison fails and no marks are shown.
  const showsMarks =
    Number(someoptions.marks) >= AddonModQuizMarksDisplay.MARK_AND_MAX && AddonModQuiz.quizHasGrades(quiz);
  return {
    readableState,
    showCompleted: true,
    timeTaken: seconds > 0 ? CoreTime.formatTime(seconds) : undefined,
    overTime: isOver ? CoreTime.formatTime(seconds - timelimit) : undefined,
    ...(showsMarks && getMarks(quiz, review)),
    additionalData: (review.additionaldata ?? []).map((item) => ({
      ...item,
      content: CoreDomUtils.removeElementFromHtml(item.content, '.helptooltip'),
    })),
  };
}

function getMarks(
  quiz: AddonModQuizQuizWSData,
  { attempt, grade }: AddonModQuizGetAttemptReviewWSResponse,
): Pick<AddonModQuizReviewSummary, 'readableMark' | 'readableGrade'> {
  const format = (value?: number | null): string => AddonModQuiz.formatGrade(value, quiz.decimalpoints);
  // A grade of 0 is a real grade and passes this check. Without a grade, formatGrade chooses the
  // text from an undefined value, and the mark is left out.
  if (grade === undefined || grade === null || grade === '') return { readableGrade: format() };

  const outOf = { grade: format(Number(grade)), maxgrade: format(quiz.grade) };
  // Taken from the raw marks, not the rounded texts: 8 of 10 marks give 80. It is shown only if
  // the maximum grade isn't 100, as the grade would otherwise say the same. Likewise, the mark is
  // dropped if both maximums are equal.
  const percent = format((100 * (attempt.sumgrades ?? 0)) / (quiz.sumgrades ?? 1));
  return {
    readableMark:
      quiz.grade === quiz.sumgrades
        ? undefined
        : Translate.instant('addon.mod_quiz.outofshort', {
            $a: { grade: format(attempt.sumgrades), maxgrade: format(quiz.sumgrades) },
          }),
    readableGrade:
      quiz.grade === 100
        ? Translate.instant('addon.mod_quiz.outof', { $a: outOf })
        : Translate.instant('addon.mod_quiz.outofpercent', { $a: { ...outOf, percent } }),
  };
}
