import { Translate } from '@/core/singletons';
import { AddonModQuiz } from '../../services/quiz';
import type { AddonModQuizGetUserBestGradeWSResponse, AddonModQuizQuizData } from '../../types';

/** What all attempts together have brought. */
export interface AddonModQuizResult {
  /** A sentence with the grade. */
  grade?: string;
  /** Whether a teacher has given another grade. */
  isOverridden: boolean;
  /** What a teacher has written, as HTML. */
  comment?: string;
  /** What the quiz says of such a grade, as HTML. */
  overallFeedback?: string;
}

interface Grades {
  bestGrade: AddonModQuizGetUserBestGradeWSResponse;
  /** The grade in the course, which counts. */
  gradebookData?: { grade?: number; feedback?: string };
  /** Name of the grading method. */
  method: string;
  /** Whether the user can still do better. */
  moreAttempts: boolean;
  /** Whether the user may know the grade of all attempts together. */
  overallStats: boolean;
  cmId: number;
}

/** Nothing when there is no grade, or none that the user may know. */
export async function getResult(quiz: AddonModQuizQuizData, grades: Grades): Promise<AddonModQuizResult | undefined> {
  const {
    bestGrade: { hasgrade, grade: best },
    gradebookData: { grade, feedback } = {},
    overallStats,
    cmId,
  } = grades;
  if (!quiz.showGradeColumn || !hasgrade || grade === undefined) return undefined;

  const format = (value?: number): string => AddonModQuiz.formatGrade(value, quiz.decimalpoints);
  // a course can't hold more than the best possible grade, though a quiz with extra marks may give more
  const isCut = !!best && best > grade && grade === quiz.grade;
  return {
    grade: overallStats ? getSentence(isCut ? format(best) : format(grade), quiz, grades) : undefined,
    isOverridden: !isCut && format(grade) !== format(best),
    comment: feedback || undefined,
    overallFeedback: quiz.showFeedbackColumn
      ? (await AddonModQuiz.getFeedbackForGrade(quiz.id, grade, { cmId })).feedbacktext
      : undefined,
  };
}

function getSentence(
  grade: string,
  { gradeFormatted: quizgrade }: AddonModQuizQuizData,
  { method, moreAttempts }: Grades,
): string {
  if (moreAttempts)
    return Translate.instant('addon.mod_quiz.gradesofar', { $a: { method, mygrade: grade, quizgrade } });
  const outOf = Translate.instant('addon.mod_quiz.outofshort', { $a: { grade, maxgrade: quizgrade } });
  return Translate.instant('addon.mod_quiz.yourfinalgradeis', { $a: outOf });
}
