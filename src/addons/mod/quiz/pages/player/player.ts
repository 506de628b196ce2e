import { ChangeDetectorRef, Component, ElementRef, inject, type OnDestroy, type OnInit, type QueryList, ViewChild, ViewChildren } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import type { CoreIonLoadingElement } from '@/core/classes/ion-loading';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionBehaviourButton } from '@/core/features/question/types';
import type { CanLeave } from '@/core/guards/can-leave';
import { IonContent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { AddonModQuizAutoSave } from '../../classes/auto-save';
import { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { type AddonModQuizQuestion, prepareQuestions, scrollToQuestion } from '../../classes/questions';
import {
  AddonModQuizNavigationModalComponent, type AddonModQuizNavigationModalReturn, type AddonModQuizNavigationQuestion,
} from '../../components/navigation-modal/navigation-modal';
import { AddonModQuizQuestionCardComponent } from '../../components/question-card/question-card';
import { ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT, ADDON_MOD_QUIZ_COMPONENT, ADDON_MOD_QUIZ_NO_PAGE } from '../../constants';
import { AddonModQuiz } from '../../services/quiz';
import type { AddonModQuizAnswers, AddonModQuizAttemptFinishedData } from '../../types';
import { AddonModQuizEntrance } from './entrance';

const FORM_NAME = 'addon-mod_quiz-player-form';
const ERROR_BUTTON = '#addon-mod_quiz-connection-error-button';
/** Time for a page to be drawn before one can scroll to where one was, in milliseconds. */
const SCROLL_DELAY = 50;

/** Where a quiz is answered: one page after the other, then the summary. */
@Component({ selector: 'page-addon-mod-quiz-player', templateUrl: './player.html', styleUrl: './player.scss', standalone: false })
export class AddonModQuizPlayerPage implements OnInit, OnDestroy, CanLeave {
  @ViewChild(IonContent) private content?: IonContent;
  @ViewChild('quizForm') private form?: ElementRef<HTMLFormElement>;
  @ViewChildren(AddonModQuizQuestionCardComponent) private cards?: QueryList<AddonModQuizQuestionCardComponent>;

  readonly summaryPage = ADDON_MOD_QUIZ_NO_PAGE;
  readonly formName = FORM_NAME;
  courseId = 0;
  moduleUrl?: string;

  /** The way into the attempt. Knows the quiz before there is one. */
  entrance?: AddonModQuizEntrance;
  /** Absent until the user is in. */
  played?: AddonModQuizPlayedAttempt;
  questions: AddonModQuizQuestion[] = [];
  /** -1 when the summary comes next. */
  nextPage = ADDON_MOD_QUIZ_NO_PAGE;
  /** -1 when there is none. */
  previousPage = ADDON_MOD_QUIZ_NO_PAGE;
  navigation: AddonModQuizNavigationQuestion[] = [];

  showSummary = false;
  summaryQuestions: AddonModQuizNavigationQuestion[] = [];
  preventSubmitMessages: string[] = [];
  dueDateWarning?: string;

  /** When the time is over, in seconds. Absent when that is no concern of the user's. */
  endTime?: number;
  autoSaveError = false;
  loaded = false;
  /** Whether a question can't be shown, so that the attempt has to go on elsewhere. */
  quizAborted = false;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly route = inject(ActivatedRoute);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly autoSave = new AddonModQuizAutoSave(FORM_NAME, ERROR_BUTTON, this.element);
  private autoSaveErrors?: Subscription;
  /** What the user has to wait for, such as the way to the next page. */
  private ongoing?: Promise<void>;
  private reloadNavigation = false;
  private timeUpCalled = false;
  private forceLeave = false;

  /** Whether the questions can be seen again after the summary. */
  get canReturn(): boolean {
    return !!this.played?.isInProgress && !this.played.attempt.finishedOffline;
  }

  get isSequential(): boolean {
    return !!this.played && AddonModQuiz.isNavigationSequential(this.played.quiz);
  }

  /** Whether the user sees questions to answer. */
  get showsQuestions(): boolean {
    return !!this.played && this.questions.length > 0 && !this.quizAborted && !this.showSummary;
  }

  ngOnInit(): void {
    const { route } = this;
    try {
      const cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.moduleUrl = CoreNavigator.getRouteParam('moduleUrl', { route });
      this.entrance = new AddonModQuizEntrance(this.courseId, cmId, this.siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    void this.start();
    this.autoSaveErrors = this.autoSave.onError().subscribe((isError) => {
      this.autoSaveError = isError;
      this.changeDetector.detectChanges(); // what explains the error points to the button
    });
  }

  ngOnDestroy(): void {
    const saved = this.autoSave.whenSaved();
    this.stopAutoSave();
    this.clearTmpData();
    void saved.then(() => this.entrance?.leave()); // nobody should send the answers before the last of them is there
  }

  /** Asked before the page is left. Saves it first. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave) return true;
    await this.ongoing;
    if (this.forceLeave || !this.showsQuestions) return true;

    const loading = await this.showSending();
    try {
      await this.processAttempt(false, false);
    } catch {
      await loading?.dismiss();
      await CoreDomUtils.showConfirm(Translate.instant('addon.mod_quiz.confirmleavequizonerror') as string); // rejects when the user stays
      CoreForms.triggerFormCancelledEvent(this.form?.nativeElement, this.siteId);
    } finally {
      void loading?.dismiss(); // nobody has to wait for its animation
    }
    return true;
  }

  /** Enters the attempt, or tries again. */
  async start(): Promise<void> {
    this.loaded = false;
    try {
      const played = await this.entrance?.enter();
      if (!played) return; // the page was left meanwhile
      this.played = played;
      const { showsSummaryOnly, currentPage } = played;
      const [endTime] = await Promise.all([
        this.entrance?.getEndTime(played), this.loadNavigation(), showsSummaryOnly ? this.loadSummary() : this.loadPage(currentPage),
      ]);
      if (!showsSummaryOnly) this.endTime = endTime;
    } catch (error) {
      this.played = undefined;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquiz', true);
    } finally {
      this.loaded = true;
    }
  }

  /**
   * Saves the page, and shows another one or the summary.
   *
   * @param fromModal Whether the user has chosen it from the list of questions.
   * @param slot The question to scroll to.
   */
  async changePage(page: number, fromModal = false, slot?: number): Promise<void> {
    const { played, showSummary } = this, isSummary = page === ADDON_MOD_QUIZ_NO_PAGE;
    if (!played || (!isSummary && played.showsSummaryOnly)) return;
    if (page === played.currentPage && !showSummary && this.questions.length) {
      if (slot !== undefined) await scrollToQuestion(this.element, slot);
      return;
    }
    if ((fromModal && this.isSequential && !isSummary) || (isSummary && showSummary)) return;

    await this.block(async () => {
      void this.content?.scrollToTop();
      if (this.showsQuestions && !await this.savePage()) return;
      await this.openPage(page, slot);
    });
  }

  async openNavigation(): Promise<void> {
    const { played } = this;
    if (!played) return;
    if (this.reloadNavigation) {
      const loading = await CoreDomUtils.showModalLoading();
      await CoreUtils.ignoreErrors(this.loadNavigation()); // the old one will do
      await loading.dismiss();
    }
    const { navigation, showSummary: summaryShown } = this;
    const choice = await CoreDomUtils.openSideModal<AddonModQuizNavigationModalReturn>({
      component: AddonModQuizNavigationModalComponent,
      componentProps: { navigation, summaryShown, currentPage: played.currentPage, isReview: false },
    });
    if (choice) await this.changePage(choice.page, true, choice.slot);
  }

  /** Has the site do what a button of a question says, and shows what has come of it. */
  async behaviourButtonClicked({ name, value }: CoreQuestionBehaviourButton): Promise<void> {
    const { played } = this;
    if (!played || !await CoreUtils.promiseWorks(CoreDomUtils.showConfirm(Translate.instant('core.areyousure') as string))) return;

    await this.block(async () => {
      const loading = await CoreDomUtils.showModalLoading('core.sending', true);
      const scrollTop = (await this.content?.getScrollElement())?.scrollTop;
      try {
        await played.sendAtOnce({ ...await this.prepareAnswers(), [name]: value });
        this.reloadNavigation = true;
        this.loaded = false;
        await this.loadPage(played.currentPage, true);
      } catch (error) {
        void CoreDomUtils.showErrorModalDefault(error, 'Error performing action.');
      } finally {
        this.loaded = true;
        await loading.dismiss();
        if (scrollTop) setTimeout(() => void this.content?.scrollToPoint(0, scrollTop), SCROLL_DELAY);
      }
    });
  }

  /**
   * @param userFinish Whether the user submits the attempt.
   * @param timeUp Whether the time is over, so that the site decides what becomes of the attempt.
   */
  async finishAttempt(userFinish: boolean, timeUp = false): Promise<void> {
    const { played } = this;
    if (!played) return;
    const asks = !timeUp && played.isInProgress;
    if (asks && !await CoreUtils.promiseWorks(CoreDomUtils.showConfirm(Translate.instant('addon.mod_quiz.confirmclose') as string))) return;

    await this.block(async () => {
      const loading = await CoreDomUtils.showModalLoading('core.sending', true);
      try {
        await this.processAttempt(userFinish, timeUp);
        this.tellFinished(played);
        if (timeUp && played.quiz.graceperiod) await this.showOverdue(played);
        else this.leave();
      } catch (error) {
        const alert = await CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorsaveattempt', true);
        const isClosed = error instanceof CoreWSError && error.errorcode === 'attemptalreadyclosed';
        if (isClosed) void alert?.onWillDismiss().then(() => this.leave());
      } finally {
        await loading.dismiss();
      }
    });
  }

  /** Two countdowns may end, and only the first one counts. */
  async timeUp(): Promise<void> {
    if (this.timeUpCalled) return;
    this.timeUpCalled = true;
    while (this.ongoing) await this.ongoing;
    await this.finishAttempt(false, true);
  }

  abortQuiz(): void {
    this.quizAborted = true;
  }

  showConnectionError(event: Event): void {
    void this.autoSave.showAutoSaveError(event);
  }

  /** Runs something that the user has to wait for. What is asked for meanwhile is left out. */
  private async block(work: () => Promise<void>): Promise<void> {
    if (this.ongoing) return;
    this.ongoing = work().finally(() => this.ongoing = undefined);
    await this.ongoing;
  }

  /** What stays on the device is there in a moment, and the dialog would only hold up the user. */
  private async showSending(): Promise<CoreIonLoadingElement | undefined> {
    return this.played?.offline ? undefined : CoreDomUtils.showModalLoading('core.sending', true);
  }

  /** Answers whether it is saved. If not, the user is told. */
  private async savePage(): Promise<boolean> {
    const loading = await this.showSending();
    try {
      await this.processAttempt(false, false);
      this.reloadNavigation = true;
      return true;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorsaveattempt', true);
      return false;
    } finally {
      void loading?.dismiss();
    }
  }

  private async openPage(page: number, slot?: number): Promise<void> {
    const wasSummary = this.showSummary;
    this.loaded = false;
    this.autoSave.stopCheckChangesProcess();
    try {
      await (page === ADDON_MOD_QUIZ_NO_PAGE ? this.loadSummary() : this.loadPage(page));
    } catch (error) {
      if (!wasSummary) this.startAutoSave();
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquestions', true);
    } finally {
      this.loaded = true;
    }
    if (slot !== undefined) await scrollToQuestion(this.element, slot);
  }

  private async loadPage(page: number, isNew = false): Promise<void> {
    const { played } = this;
    if (!played) return;
    const { questions, nextpage } = await played.readPage(page, isNew);
    this.clearTmpData(); // not before: when a page can't be read, the user goes on with the one that is there
    this.questions = prepareQuestions(questions);
    this.nextPage = nextpage;
    this.previousPage = this.isSequential ? ADDON_MOD_QUIZ_NO_PAGE : page - 1;
    this.showSummary = false;
    this.startAutoSave();
  }

  private async loadSummary(): Promise<void> {
    const { played } = this;
    if (!played) return;
    this.summaryQuestions = await played.readSummary();
    this.clearTmpData();
    this.showSummary = true;
    this.preventSubmitMessages = AddonModQuiz.getPreventSubmitMessages(this.summaryQuestions);
    this.dueDateWarning = AddonModQuiz.getAttemptDueDateWarning(played.quiz, played.attempt);
    void played.logViewSummary();
  }

  private async loadNavigation(): Promise<void> {
    this.navigation = await this.played?.readSummary() ?? [];
    this.reloadNavigation = false;
  }

  /** Hands over the answers of the page. When the site has moved on since, this catches up with it, once. */
  private async processAttempt(finish: boolean, timeUp: boolean, retrying = false): Promise<void> {
    const { played } = this;
    if (!played) return;
    try {
      await played.save(this.showSummary ? {} : await this.prepareAnswers(), finish, timeUp);
    } catch (error) {
      if ((error as CoreWSError).errorcode !== 'submissionoutofsequencefriendlymessage' || !await this.fixSequenceChecks() || retrying) throw error;
      return this.processAttempt(finish, timeUp, true);
    }
    this.autoSave.cancelAutoSave();
    this.autoSave.hideAutoSaveError();
    if (this.form) CoreForms.triggerFormSubmittedEvent(this.form.nativeElement, !played.offline, this.siteId);
  }

  /** Answers whether the next answers stand a chance. */
  private async fixSequenceChecks(): Promise<boolean> {
    const sequenceChecks = await this.played?.getSequenceChecks().catch(() => undefined);
    if (sequenceChecks) this.cards?.forEach((card) => card.updateSequenceCheck(sequenceChecks));
    return !!sequenceChecks;
  }

  private async prepareAnswers(): Promise<AddonModQuizAnswers> {
    const { questions, played } = this, answers = this.autoSave.getAnswers();
    if (!played) return answers;
    return CoreQuestionHelper.prepareAnswers(questions, answers, played.offline, ADDON_MOD_QUIZ_COMPONENT, played.quiz.coursemodule, this.siteId);
  }

  private tellFinished({ quiz, attempt, offline }: AddonModQuizPlayedAttempt): void {
    const data: AddonModQuizAttemptFinishedData = { quizId: quiz.id, attemptId: attempt.id, synced: !offline };
    CoreEvents.trigger(ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT, data, this.siteId);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'quiz' });
  }

  /** The time is over, but the attempt can still be submitted. */
  private async showOverdue(played: AddonModQuizPlayedAttempt): Promise<void> {
    this.stopAutoSave();
    this.endTime = undefined;
    await played.refresh();
    await this.loadSummary();
  }

  private leave(): void {
    this.forceLeave = true;
    void CoreNavigator.back();
  }

  private startAutoSave(): void {
    const { quiz, attempt, preflightData, offline } = this.played ?? {};
    if (quiz && attempt && preflightData) this.autoSave.startCheckChangesProcess(quiz, attempt, preflightData, offline);
  }

  private stopAutoSave(): void {
    this.autoSave.cancelAutoSave();
    this.autoSave.stopCheckChangesProcess();
    this.autoSaveErrors?.unsubscribe();
  }

  /** Forgets the files that were chosen for questions which are not on the screen any more. */
  private clearTmpData(): void {
    const { questions, played } = this;
    if (played) CoreQuestionHelper.clearTmpData(questions, ADDON_MOD_QUIZ_COMPONENT, played.quiz.coursemodule);
  }
}

