/*
 * Loads a quiz and one of its attempts, works out the grade and the feedback to show, and finds
 * out whether the attempt can be reviewed. The ids come from the route and have to be read before
 * anything is fetched. Both the first load and a refresh go through fetchQuizData, which shows its
 * errors itself, so that its callers go on after a failure. A refresh invalidates stored data
 * before it fetches again.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { isSafeNumber } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_QUIZ_COMPONENT, ADDON_MOD_QUIZ_NO_PAGE } from '../../constants';
import { AddonModQuiz } from '../../services/quiz';
import { AddonModQuizHelper } from '../../services/quiz-helper';
import type { AddonModQuizAttempt, AddonModQuizAttemptWSData, AddonModQuizQuizData } from '../../types';

/** What came of one attempt, and the way to its review. */
@Component({
  selector: 'page-addon-mod-quiz-attempt',
  templateUrl: './attempt.html',
  styleUrl: './attempt.scss',
  standalone: false,
})
export class AddonModQuizAttemptPage implements OnInit {
  readonly component = ADDON_MOD_QUIZ_COMPONENT;
  cmId = 0;
  courseId = 0;
  quiz?: AddonModQuizQuizData;
  attempt?: AddonModQuizAttempt;
  /** What the quiz says of the grade, as HTML. */
  feedback?: string;
  /** Whether the user may review the attempt now. */
  showReviewColumn = false;
  loaded = false;

  private attemptId = 0;
  private readonly route = inject(ActivatedRoute);

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.attemptId = CoreNavigator.getRequiredRouteNumberParam('attemptId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      // Stops with loaded still false, as nothing can be fetched without the ids.
      return;
    }
    await this.fetchQuizData();
    this.loaded = true;
  }

  async doRefresh(refresher?: CoreRefresher | null): Promise<void> {
    await this.refreshData();
    await refresher?.complete();
  }

  async reviewAttempt(): Promise<void> {
    if (this.attempt) await CoreNavigator.navigate(`../../review/${this.attempt.id}`);
  }

  private async fetchQuizData(): Promise<void> {
    const { cmId } = this;
    try {
      // Stored at once, so that a refresh after a later failure still knows the quiz whose data it
      // has to invalidate.
      const quiz: AddonModQuizQuizData = (this.quiz = await AddonModQuiz.getQuiz(this.courseId, cmId, { cmId }));
      // These three need the quiz's id but not each other, so they run together; if one fails, the
      // steps below are skipped.
      const [options, canReview, attempt] = await Promise.all([
        AddonModQuiz.getCombinedReviewOptions(quiz.id, { cmId }),
        this.canReview(quiz),
        this.fetchAttempt(quiz.id),
      ]);
      this.showReviewColumn = canReview;
      AddonModQuizHelper.setQuizCalculatedData(quiz, options);
      this.attempt = await AddonModQuizHelper.setAttemptCalculatedData(quiz, attempt);

      // An undefined grade becomes NaN here, so the number is checked before feedback is asked for
      // it.
      const grade = Number(this.attempt.rescaledGrade);
      const hasFeedback =
        quiz.showFeedbackColumn &&
        this.attempt.finished &&
        !!options.someoptions.overallfeedback &&
        isSafeNumber(grade);
      this.feedback = hasFeedback
        ? (await AddonModQuiz.getFeedbackForGrade(quiz.id, grade, { cmId })).feedbacktext
        : undefined;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetattempt', true);
    }
  }

  /**
   * Looks for the attempt in the user's list. When it isn't there, the one shown before is
   * cleared, so that reviewAttempt no longer leads to it; when the request itself fails, the old
   * one stays.
   */
  private async fetchAttempt(quizId: number): Promise<AddonModQuizAttemptWSData> {
    const attempts = await AddonModQuiz.getUserAttempts(quizId, { cmId: this.cmId });
    const attempt = attempts.find(({ id }) => id === this.attemptId);
    if (!attempt) {
      this.attempt = undefined;
      throw new CoreError(Translate.instant('addon.mod_quiz.errorgetattempt'));
    }
    return attempt;
  }

  /**
   * Whether the user can review the attempt. This reads the review itself, as the settings only tell whether it may be
   * possible, and stores it for the page that shows it.
   */
  private async canReview({ id }: AddonModQuizQuizData): Promise<boolean> {
    const { cmId, attemptId } = this;
    if (!(await AddonModQuiz.getQuizAccessInformation(id, { cmId })).canreviewmyattempts) return false;
    // Invalidated first, so that a review stored earlier doesn't decide. A failure of this step is
    // ignored, while a failure of the read below gives false.
    await CoreUtils.ignoreErrors(AddonModQuiz.invalidateAttemptReviewForPage(attemptId, ADDON_MOD_QUIZ_NO_PAGE));
    return CoreUtils.promiseWorks(AddonModQuiz.getAttemptReview(attemptId, { cmId }));
  }

  /**
   * Without a quiz, as when the first load failed early, only what belongs to the course and the
   * attempt is invalidated. Feedback is included once some was loaded: an empty text counts,
   * undefined doesn't.
   */
  private async refreshData(): Promise<void> {
    const { quiz, courseId, attemptId } = this;
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModQuiz.invalidateQuizData(courseId),
      AddonModQuiz.invalidateAttemptReview(attemptId),
      ...(quiz
        ? [
            AddonModQuiz.invalidateUserAttemptsForUser(quiz.id),
            AddonModQuiz.invalidateQuizAccessInformation(quiz.id),
            AddonModQuiz.invalidateCombinedReviewOptionsForUser(quiz.id),
            this.feedback !== undefined && AddonModQuiz.invalidateFeedback(quiz.id),
          ]
        : []),
    ]);
    await this.fetchQuizData();
  }
}
