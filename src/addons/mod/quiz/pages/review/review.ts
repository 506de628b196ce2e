/*
 * Drives the review of an attempt. The route names the attempt and the page to start with, then
 * fetchData gets the quiz, the review options and the list of questions before the page itself.
 * Page changes, mode switches and refreshes all go through loadPage, which sets page number, mode,
 * summary and questions together so that they agree. The page number -1 stands for all questions
 * at once, and showAll follows from it. Errors while loading end in a dialog, and the user can go
 * on with what is there.
 */
import { Component, ElementRef, inject, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import { IonContent } from '@/core/ionic';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreTime } from '@/core/singletons/time';
import { ADDON_MOD_QUIZ_COMPONENT, ADDON_MOD_QUIZ_NO_PAGE } from '../../constants';
import {
  AddonModQuizNavigationModalComponent,
  type AddonModQuizNavigationModalReturn,
  type AddonModQuizNavigationQuestion,
} from '../../components/navigation-modal/navigation-modal';
import { prepareQuestions, scrollToQuestion, type AddonModQuizQuestion } from '../../classes/questions';
import { AddonModQuiz } from '../../services/quiz';
import type { AddonModQuizAttemptWSData, AddonModQuizCombinedReviewOptions, AddonModQuizQuizWSData } from '../../types';
import { type AddonModQuizReviewSummary, summarizeReview } from './summary';

/** A finished attempt with what was right and what was not, as far as the site shows it. */
@Component({
  selector: 'page-addon-mod-quiz-review',
  templateUrl: './review.html',
  styleUrl: './review.scss',
  standalone: false,
})
export class AddonModQuizReviewPage implements OnInit {
  @ViewChild(IonContent) private content?: IonContent;

  readonly component = ADDON_MOD_QUIZ_COMPONENT;
  cmId = 0;
  courseId = 0;
  quiz?: AddonModQuizQuizWSData;
  attempt?: AddonModQuizAttemptWSData;
  summary?: AddonModQuizReviewSummary;
  questions: AddonModQuizQuestion[] = [];
  /** All questions of the attempt. */
  navigation: AddonModQuizNavigationQuestion[] = [];
  numPages = 1;
  /** -1 for all questions at once. */
  currentPage = ADDON_MOD_QUIZ_NO_PAGE;
  showAll = false;
  loaded = false;

  private attemptId = 0;
  private options?: AddonModQuizCombinedReviewOptions;
  private readonly route = inject(ActivatedRoute);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Wrapped because fetchData runs again with each refresh, while the view should be logged on the
   * site a single time.
   */
  private readonly logFirstView = CoreTime.once((page: number) => this.performLogView(true, page));

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.attemptId = CoreNavigator.getRequiredRouteNumberParam('attemptId', { route });
      // A missing page and page 0 both become -1 here, so a link to page 0 opens with all
      // questions, whereas page 2 opens that page alone.
      this.currentPage = CoreNavigator.getRouteNumberParam('page', { route }) || ADDON_MOD_QUIZ_NO_PAGE;
      this.showAll = this.currentPage === ADDON_MOD_QUIZ_NO_PAGE;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    // Handles its own errors, so loaded is set after a failure too and the page doesn't wait
    // forever.
    await this.fetchData();
    this.loaded = true;
  }

  /** Shows another page, or the question with this slot. */
  async changePage(page: number, slot?: number): Promise<void> {
    // No request is needed when the question is already on the page. With all questions shown,
    // currentPage is -1 and never equals the page of a question, hence the check of showAll.
    if (slot !== undefined && (this.showAll || page === this.currentPage)) return this.scrollToQuestion(slot);
    if (page === this.currentPage) return;

    this.loaded = false;
    void this.content?.scrollToTop();
    try {
      // Fields change only once the site has answered, so after an error the old page is still
      // complete and currentPage still fits it.
      await this.loadPage(page);
      void this.performLogView(false, page);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquestions', true);
    } finally {
      this.loaded = true;
      // Has to come after loadPage, as the question may not be among those shown before.
      if (slot !== undefined) await this.scrollToQuestion(slot);
    }
  }

  /** Changes between all questions at once and one page at a time. */
  async switchMode(): Promise<void> {
    const showAll = !this.showAll;
    try {
      // One page at a time always starts with the first page, wherever the user was in the full
      // list. The mode itself is set by loadPage, so a failed request leaves it as it was.
      await this.loadPage(showAll ? ADDON_MOD_QUIZ_NO_PAGE : 0);
      void this.performLogView(false);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquestions', true);
    }
  }

  async openNavigation(): Promise<void> {
    const { navigation, currentPage } = this;
    const choice = await CoreDomUtils.openSideModal<AddonModQuizNavigationModalReturn>({
      component: AddonModQuizNavigationModalComponent,
      componentProps: { navigation, summaryShown: false, currentPage, isReview: true },
    });
    if (choice) await this.changePage(choice.page, choice.slot);
  }

  async refreshData(refresher?: CoreRefresher | null): Promise<void> {
    // Comes before fetchData, which could otherwise be given the stored data again. The quiz is
    // absent if the first load failed; its options are then skipped, and fetchData still tries to
    // get everything.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModQuiz.invalidateQuizData(this.courseId),
      AddonModQuiz.invalidateAttemptReview(this.attemptId),
      this.quiz && AddonModQuiz.invalidateCombinedReviewOptionsForUser(this.quiz.id),
    ]);
    await this.fetchData();
    await refresher?.complete();
  }

  private async fetchData(): Promise<void> {
    const { courseId, cmId } = this;
    try {
      // The order matters: the options need the id of the quiz, and loadPage does nothing without
      // both. An error in one step skips the rest, including the log, which a later successful
      // refresh then makes up for.
      this.quiz = await AddonModQuiz.getQuiz(courseId, cmId, { cmId });
      this.options = await AddonModQuiz.getCombinedReviewOptions(this.quiz.id, { cmId });
      await this.loadNavigation();
      await this.loadPage(this.currentPage);
      this.logFirstView(this.currentPage);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquiz', true);
    }
  }

  private async loadNavigation(): Promise<void> {
    // Asked without a page, to get the questions of the whole attempt even when a single page is
    // shown.
    const { questions } = await AddonModQuiz.getAttemptReview(this.attemptId, { cmId: this.cmId });
    this.navigation = questions.map((question) => ({
      ...question,
      stateClass: CoreQuestionHelper.getQuestionStateClass(question.state ?? ''),
    }));
    // Pages count from 0, so a last question on page 4 means 5 pages. This relies on the questions
    // being in page order. Without questions there are 0 pages.
    this.numPages = questions.length ? (questions.at(-1)?.page ?? 0) + 1 : 0;
  }

  private async loadPage(page: number): Promise<void> {
    const { quiz, options } = this;
    if (!quiz || !options) return;
    const review = await AddonModQuiz.getAttemptReview(this.attemptId, { page, cmId: this.cmId });
    // A copy whose currentpage is the page shown in the review, or -1, in place of the one that
    // came with the attempt.
    this.attempt = { ...review.attempt, currentpage: page };
    this.currentPage = page;
    this.showAll = page === ADDON_MOD_QUIZ_NO_PAGE;
    this.summary = summarizeReview(quiz, review, options);
    this.questions = prepareQuestions(review.questions);
  }

  private async scrollToQuestion(slot: number): Promise<void> {
    await scrollToQuestion(this.element, slot);
  }

  /** @param tellSite Whether to log the view on the site, too, which only has to be done once. */
  private async performLogView(tellSite: boolean, page?: number): Promise<void> {
    // Read before the first wait, so a change of mode while the site is being told doesn't alter
    // the event.
    const { quiz, attemptId, cmId, showAll } = this;
    if (!quiz) return;
    if (tellSite) await CoreUtils.ignoreErrors(AddonModQuiz.logViewAttemptReview(attemptId, quiz.id));

    // The first view and a switch of mode count as entering page mode and get showall=0, even if
    // the first view is of page 2. Going on to page 3 later gives page=3. Page 0 and the view of
    // all questions add nothing to the address.
    const isNewMode = !showAll && (tellSite || page === undefined);
    const shownPage = page && page > 0 ? `&page=${page}` : '';
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_quiz_view_attempt_review',
      name: quiz.name,
      data: { id: attemptId, quizid: quiz.id, page, category: 'quiz' },
      url: `/mod/quiz/review.php?attempt=${attemptId}&cmid=${cmId}${isNewMode ? '&showall=0' : shownPage}`,
    });
  }
}
