/*
 * Fetches what belongs to quiz attempts for the prefetch handler. An attempt takes one of two
 * ways: a finished one has its reviews and feedback read, an open one its access information,
 * summary and pages. Both ways end by handing the questions to one helper that downloads their
 * files. The results of most reads are dropped, as the point is that the reads leave their answers
 * on the device.
 */
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_QUIZ_COMPONENT, AddonModQuizAttemptStates } from '../../../constants';
import type {
  AddonModQuizAttemptWSData,
  AddonModQuizPreflightData,
  AddonModQuizQuizWSData,
  AddonModQuizReadOptions,
} from '../../../types';
import { AddonModQuiz } from '../../quiz';

/**
 * Reads an attempt, so that its answers stay on the device: the review of a finished one, else its pages and their
 * files.
 */
export async function prefetchAttempt(
  quiz: AddonModQuizQuizWSData,
  attempt: AddonModQuizAttemptWSData,
  preflightData: AddonModQuizPreflightData,
  siteId?: string,
): Promise<void> {
  const options = optionsFor(quiz, siteId);
  if (AddonModQuiz.isAttemptFinished(attempt.state)) {
    await prefetchReview(quiz, attempt, options);
    return;
  }

  // Sequential navigation doesn't let the user go back, so earlier pages are left out. With pages
  // 0 to 3 and currentpage 2, only 2 and 3 are read; with free navigation all four are.
  const first = AddonModQuiz.isNavigationSequential(quiz) ? (attempt.currentpage ?? 0) : 0;
  // An attempt that is unfinished but not in progress, such as an overdue one, gets no pages, only
  // its access information and summary.
  const pages =
    attempt.state === AddonModQuizAttemptStates.IN_PROGRESS ? AddonModQuiz.getPagesFromLayout(attempt.layout) : [];
  await Promise.all([
    AddonModQuiz.getAttemptAccessInformation(quiz.id, attempt.id, options),
    AddonModQuiz.getAttemptSummary(attempt.id, preflightData, options),
    ...pages
      .filter((page) => page >= first)
      .map(async (page) => {
        const { questions } = await AddonModQuiz.getAttemptData(attempt.id, page, preflightData, options);
        await prefetchFiles(questions, quiz, attempt, siteId);
      }),
  ]);
}

/** The files in what the quiz says about the grades of finished attempts. */
export async function getAttemptsFeedbackFiles(
  quiz: AddonModQuizQuizWSData,
  attempts: AddonModQuizAttemptWSData[],
  siteId?: string,
): Promise<CoreWSFile[]> {
  const files = await Promise.all(
    attempts
      .filter(({ state }) => AddonModQuiz.isAttemptFinished(state))
      .map(async (attempt) => {
        const grade = gradeOf(attempt, quiz);
        // Without a grade there is no feedback to look up, and the empty list vanishes when the
        // lists are flattened.
        if (grade === undefined) return [];
        return (
          (await AddonModQuiz.getFeedbackForGrade(quiz.id, grade, optionsFor(quiz, siteId))).feedbackinlinefiles ?? []
        );
      }),
  );
  return files.flat();
}

/** The grade in the course, which may be another than the quiz's own, and what the quiz says about it. Never fails. */
export async function prefetchGradeAndFeedback(
  quiz: AddonModQuizQuizWSData,
  options: AddonModQuizReadOptions,
): Promise<void> {
  try {
    const item = await AddonModQuiz.getGradeFromGradebook(quiz.course, quiz.coursemodule, true, options.siteId);
    const grade = item?.['graderaw'];
    // The gradebook may hold no item or no grade yet. A grade of 0 is a number and still gets its
    // feedback.
    if (typeof grade === 'number') await AddonModQuiz.getFeedbackForGrade(quiz.id, grade, options);
  } catch {
    // an attempt can be made without the grade
  }
}

async function prefetchReview(
  quiz: AddonModQuizQuizWSData,
  attempt: AddonModQuizAttemptWSData,
  options: AddonModQuizReadOptions,
): Promise<void> {
  const grade = gradeOf(attempt, quiz);
  // The feedback is not shielded as the reviews are, so a failure there rejects the whole prefetch
  // of this attempt.
  await Promise.all([
    grade !== undefined && AddonModQuiz.getFeedbackForGrade(quiz.id, grade, options),
    // there may be nothing to review yet
    ...AddonModQuiz.getPagesFromLayout(attempt.layout).map((page) =>
      CoreUtils.ignoreErrors(AddonModQuiz.getAttemptReview(attempt.id, { ...options, page })),
    ),
    CoreUtils.ignoreErrors(AddonModQuiz.getAttemptReview(attempt.id, options)).then((review) =>
      prefetchFiles(review?.questions ?? [], quiz, attempt, options.siteId),
    ),
  ]);
}

async function prefetchFiles(
  questions: CoreQuestionRecord[],
  { coursemodule }: AddonModQuizQuizWSData,
  { uniqueid }: AddonModQuizAttemptWSData,
  siteId?: string,
): Promise<void> {
  // The question handlers must be in place first, since the files to fetch can depend on the type
  // of question.
  await CoreQuestionDelegate.whenHandlersUpdated();
  await Promise.all(
    questions.map((question) =>
      CoreQuestionHelper.prefetchQuestionFiles(question, ADDON_MOD_QUIZ_COMPONENT, coursemodule, siteId, uniqueid),
    ),
  );
}

/**
 * Keeps undefined apart from a number: Number(undefined) would be NaN, which passes the callers'
 * checks against undefined and would be sent as a grade.
 */
function gradeOf({ sumgrades }: AddonModQuizAttemptWSData, quiz: AddonModQuizQuizWSData): number | undefined {
  const grade = AddonModQuiz.rescaleGrade(sumgrades, quiz, false);
  return grade === undefined ? undefined : Number(grade);
}

/**
 * Reads go to the network only, so that a prefetch refreshes stored answers and doesn't settle for
 * them.
 */
export const optionsFor = ({ coursemodule }: AddonModQuizQuizWSData, siteId?: string): AddonModQuizReadOptions => ({
  cmId: coursemodule,
  readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
  siteId,
});
