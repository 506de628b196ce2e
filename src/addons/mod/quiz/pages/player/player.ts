import {
  ChangeDetectorRef,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  type OnDestroy,
  type OnInit,
  type QueryList,
  ViewChild,
  ViewChildren,
} from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import type { CoreIonLoadingElement } from '@/core/classes/ion-loading';
import type { CoreQuestionBehaviourButton } from '@/core/features/question/types';
import type { CanLeave } from '@/core/guards/can-leave';
import { IonContent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { AlertController, Translate, Zone } from '@/core/singletons';
import { contentOf, continueFrom, getFocused } from '@/core/singletons/dom/focus';
import { AddonModQuizCheckedBeforeError } from '../../classes/played-attempt';
import { scrollToQuestion } from '../../classes/questions';
import {
  AddonModQuizNavigationModalComponent,
  type AddonModQuizNavigationModalReturn,
} from '../../components/navigation-modal/navigation-modal';
import { AddonModQuizQuestionCardComponent } from '../../components/question-card/question-card';
import { ADDON_MOD_QUIZ_NO_PAGE } from '../../constants';
import { AddonModQuizSync } from '../../services/quiz-sync';
import { AddonModQuizAnswerForm } from './answer-form';
import { AddonModQuizEntrance } from './entrance';
import { AddonModQuizPlayerView } from './view';

/** Time for a page to be drawn before one can scroll to where one was, in milliseconds. */
const SCROLL_DELAY = 50;

/** Id of what asks the user before something happens. */
const QUESTION_ID = 'addon-mod_quiz-player-question';

const isClosed = (error: unknown): boolean =>
  error instanceof CoreWSError && error.errorcode === 'attemptalreadyclosed';

/** Where a quiz is answered: one page after the other, then the summary. */
@Component({
  selector: 'page-addon-mod-quiz-player',
  templateUrl: './player.html',
  styleUrl: './player.scss',
  standalone: false,
})
export class AddonModQuizPlayerPage implements OnInit, OnDestroy, CanLeave {
  @ViewChild(IonContent) private content?: IonContent;
  @ViewChildren(AddonModQuizQuestionCardComponent) private cards?: QueryList<AddonModQuizQuestionCardComponent>;

  readonly summaryPage = ADDON_MOD_QUIZ_NO_PAGE;
  courseId = 0;
  moduleUrl?: string;

  /** The way into the attempt. Knows the quiz before there is one. */
  entrance?: AddonModQuizEntrance;
  /** Absent until the user is in. */
  view?: AddonModQuizPlayerView;
  /** When the time is over, in seconds. Absent when that is no concern of the user's. */
  endTime?: number;
  autoSaveError = false;
  /** Whether the time was over before the answers could be sent. They are sent when the connection is back. */
  isLastSavePending = false;
  loaded = false;
  /** Whether a question can't be shown, so that the attempt has to go on elsewhere. */
  quizAborted = false;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private saveErrors?: Subscription;
  private readonly connection = CoreNetwork.onConnectShouldBeStable().subscribe(() =>
    Zone.run(() => {
      if (this.isLastSavePending) void this.finishAttempt(false, true);
    }),
  );
  /** What the user has to wait for, such as the way to the next page. */
  private ongoing?: Promise<void>;
  private reloadNavigation = false;
  private timeUpCalled = false;
  private forceLeave = false;
  /** Whether the attempt was submitted without an answer of the site, which may know of it. */
  private isEndUnheard = false;

  readonly form = new AddonModQuizAnswerForm(this.element, this.siteId, (sequenceChecks) =>
    this.cards?.forEach((card) => card.updateSequenceCheck(sequenceChecks)),
  );

  /** Whether the user sees questions to answer. */
  get showsQuestions(): boolean {
    return !!this.view?.questions.length && !this.quizAborted;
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
    this.saveErrors = this.form.onError().subscribe((isError) => {
      this.autoSaveError = isError;
      // the button has to be on the page before the explanation of the error can point to it
      this.changeDetector.detectChanges();
    });
  }

  ngOnDestroy(): void {
    this.saveErrors?.unsubscribe();
    this.connection.unsubscribe();
    // a sync must not start before the last answers are stored
    void this.form.close().then(() => this.entrance?.leave());
  }

  /** Asked before the page is left. Saves it first. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave) return true;
    await this.ongoing;
    if (this.forceLeave || !this.showsQuestions) return true;

    const loading = await this.showSending();
    try {
      await this.form.save();
    } catch (error) {
      // With a silent error, the app is opening another page, such as the log-in. The site takes no answers before the
      // user has been there, so they wait.
      const quizId = this.view?.played.quiz.id ?? 0;
      const isKept = CoreDomUtils.isSilentError(error) && (await AddonModQuizSync.hasDataToSync(quizId, this.siteId));
      await loading?.dismiss();
      if (isKept) return true;
      await this.ask('addon.mod_quiz.confirmleavequizonerror'); // rejects when the user stays
      this.form.abandon();
    } finally {
      // nobody has to wait for its animation
      void loading?.dismiss();
    }
    return true;
  }

  /** Enters the attempt, or tries again. */
  async start(): Promise<void> {
    this.loaded = false;
    try {
      const played = await this.entrance?.enter();
      // the page was left meanwhile
      if (!played) return;
      const view = new AddonModQuizPlayerView(played, this.form);
      const { showsSummaryOnly, currentPage } = played;
      const [endTime] = await Promise.all([
        this.entrance?.getEndTime(played),
        view.loadNavigation(),
        showsSummaryOnly ? view.loadSummary() : view.loadPage(currentPage),
      ]);
      this.view = view;
      if (!showsSummaryOnly) this.endTime = endTime;
    } catch (error) {
      this.form.pause();
      if (!this.entrance?.hasLeft) void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquiz', true);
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
    const { view } = this;
    const isSummary = page === ADDON_MOD_QUIZ_NO_PAGE;
    if (!view || (!isSummary && view.played.showsSummaryOnly)) return;
    // the answers of this page have not been sent yet
    if (this.timeUpCalled && !view.summary) return this.finishAttempt(false, true);
    if (page === view.played.currentPage && !view.summary && view.questions.length) {
      if (slot !== undefined) await scrollToQuestion(this.element, slot);
      return;
    }
    if ((fromModal && view.isSequential && !isSummary) || (isSummary && view.summary)) return;

    await this.block(async () => {
      // the dialog gives the focus back when it goes, and the browser would scroll to the button below the new page
      const pressed = getFocused();
      pressed?.blur();
      void this.content?.scrollToTop();
      if (this.showsQuestions && !(await this.savePage(view, pressed))) return;
      await this.openPage(view, page, slot);
    });
  }

  async openNavigation(): Promise<void> {
    const { view } = this;
    if (!view) return;
    if (this.reloadNavigation) {
      const loading = await CoreDomUtils.showModalLoading();
      // if this fails, the old list is shown
      this.reloadNavigation = !(await CoreUtils.promiseWorks(view.loadNavigation()));
      await loading.dismiss();
    }
    const choice = await CoreDomUtils.openSideModal<AddonModQuizNavigationModalReturn>({
      component: AddonModQuizNavigationModalComponent,
      componentProps: {
        navigation: view.navigation,
        summaryShown: !!view.summary,
        currentPage: view.played.currentPage,
        isReview: false,
      },
    });
    if (choice) await this.changePage(choice.page, true, choice.slot);
  }

  /** Has the site do what a button of a question says, and shows what has come of it. */
  async behaviourButtonClicked(button: CoreQuestionBehaviourButton): Promise<void> {
    const { view } = this;
    if (!view || !(await CoreUtils.promiseWorks(this.ask('core.areyousure')))) return;

    await this.block(async () => {
      const loading = await CoreDomUtils.showModalLoading('core.sending', true);
      const scrollTop = (await this.content?.getScrollElement())?.scrollTop;
      try {
        await this.form.press(button);
        this.reloadNavigation = true;
        this.loaded = false;
        await view.reloadPage();
      } catch (error) {
        // the user goes on with the page that is there
        this.form.watch();
        void CoreDomUtils.showErrorModalDefault(error, 'Error performing action.');
        await this.showChecked(view, error);
      } finally {
        this.loaded = true;
        void loading.dismiss();
        if (scrollTop) setTimeout(() => void this.content?.scrollToPoint(0, scrollTop), SCROLL_DELAY);
      }
    });
  }

  /**
   * @param userFinish Whether the user submits the attempt.
   * @param timeUp Whether the time is over, so that the site decides what becomes of the attempt.
   */
  async finishAttempt(userFinish: boolean, timeUp = false): Promise<void> {
    const { view } = this;
    if (!view) return;
    const asks = !timeUp && view.played.isInProgress;
    if (asks && !(await CoreUtils.promiseWorks(this.ask('addon.mod_quiz.confirmclose')))) return;

    await this.block(async () => {
      const loading = await CoreDomUtils.showModalLoading('core.sending', true);
      try {
        await (timeUp ? this.form.saveAtLast() : this.form.save(userFinish)).catch((error: unknown) => {
          if (!this.isEndUnheard || !isClosed(error)) throw error;
        });
        this.isLastSavePending = false;
        view.played.tellFinished(this.siteId);
        // the answers have been saved, so the user can leave if this fails
        if (timeUp && view.played.quiz.graceperiod) await this.showOverdue(view).catch(() => this.leave());
        else this.leave();
      } catch (error) {
        if (timeUp) this.isLastSavePending = !CoreUtils.isWebServiceError(error);
        this.isEndUnheard ||= userFinish && !CoreUtils.isWebServiceError(error);
        const alert = await CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorsaveattempt', true);
        if (isClosed(error)) void alert?.onWillDismiss().then(() => this.leave());
      } finally {
        void loading.dismiss();
      }
    });
  }

  /** Ends the attempt when the time is over. There may be two countdowns, and only the first one to end counts. */
  async timeUp(): Promise<void> {
    if (this.timeUpCalled) return;
    this.timeUpCalled = true;
    // closes a question that the user has not answered yet
    void CoreUtils.ignoreErrors(AlertController.dismiss(undefined, 'backdrop', QUESTION_ID));
    // the answers have to be sent even if this has failed
    while (this.ongoing) await CoreUtils.ignoreErrors(this.ongoing);
    await this.finishAttempt(false, true);
  }

  abortQuiz(): void {
    this.quizAborted = true;
  }

  /**
   * Runs something that the user has to wait for. Until it ends, other requests of this kind are ignored, and so are
   * all of them once the attempt is over.
   */
  private async block(work: () => Promise<void>): Promise<void> {
    if (this.ongoing || this.forceLeave) return;
    this.ongoing = work().finally(() => (this.ongoing = undefined));
    await this.ongoing;
  }

  /**
   * Shows that the answers are being sent. Not for offline attempts, whose answers are stored so fast that the dialog
   * would only hold up the user.
   */
  private async showSending(): Promise<CoreIonLoadingElement | undefined> {
    return this.view?.played.offline ? undefined : CoreDomUtils.showModalLoading('core.sending', true);
  }

  /**
   * Answers whether it is saved. If not, the user is told, and can try again.
   *
   * @param pressed The button that had the focus.
   */
  private async savePage(view: AddonModQuizPlayerView, pressed?: HTMLElement): Promise<boolean> {
    const loading = await this.showSending();
    try {
      await this.form.save();
      this.reloadNavigation = true;
      return true;
    } catch (error) {
      // not waited for, as the time may be over before the user has read it
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorsaveattempt', true)
        .then((alert) => alert?.onDidDismiss())
        .then(() => pressed?.focus());
      await this.showChecked(view, error);
      return false;
    } finally {
      void loading?.dismiss();
    }
  }

  /** Goes on with what counts, if answers were changed after the site had checked them. */
  private async showChecked(view: AddonModQuizPlayerView, error: unknown): Promise<void> {
    if (error instanceof AddonModQuizCheckedBeforeError) await this.openPage(view, view.played.currentPage);
  }

  private async openPage(view: AddonModQuizPlayerView, page: number, slot?: number): Promise<void> {
    this.loaded = false;
    this.form.pause();
    try {
      await (page === ADDON_MOD_QUIZ_NO_PAGE ? view.loadSummary() : view.loadPage(page));
    } catch (error) {
      // the user goes on with the page that is there
      this.form.watch();
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_quiz.errorgetquestions', true);
    } finally {
      this.loaded = true;
    }
    if (slot !== undefined) return scrollToQuestion(this.element, slot);
    // not waited for, as taps do nothing until this function has ended
    void CoreUtils.nextTick().then(() => continueFrom(contentOf(this.element.querySelector('core-loading'))));
  }

  /** The time is over, but the attempt can still be submitted. */
  private async showOverdue(view: AddonModQuizPlayerView): Promise<void> {
    this.form.pause();
    this.endTime = undefined;
    await view.played.refresh();
    await view.loadSummary();
  }

  private ask(key: string): Promise<unknown> {
    return CoreDomUtils.showConfirm(Translate.instant(key), undefined, undefined, undefined, { id: QUESTION_ID });
  }

  private leave(): void {
    this.forceLeave = true;
    void CoreNavigator.backFrom(this.route, this.destroyRef);
  }
}
