import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreConstants, safeNumber } from '@/core/constants';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import {
  ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT,
  ADDON_MOD_QUIZ_AUTO_SYNCED,
  ADDON_MOD_QUIZ_COMPONENT,
  ADDON_MOD_QUIZ_PAGE_NAME,
  AddonModQuizGradeMethods,
  AddonModQuizMarksDisplay,
} from '../../constants';
import { AddonModQuizPrefetchHandler } from '../../services/handlers/prefetch';
import { AddonModQuiz } from '../../services/quiz';
import { AddonModQuizHelper } from '../../services/quiz-helper';
import { AddonModQuizSync } from '../../services/quiz-sync';
import type {
  AddonModQuizAttempt,
  AddonModQuizAttemptFinishedData,
  AddonModQuizAttemptWSData,
  AddonModQuizAutoSyncData,
  AddonModQuizGetQuizAccessInformationWSResponse,
  AddonModQuizGetUserBestGradeWSResponse,
  AddonModQuizQuizData,
  AddonModQuizSyncResult,
} from '../../types';
import { type AddonModQuizMainButton, getMainButton } from './main-button';
import { type AddonModQuizNotice, getNotices } from './notices';
import { type AddonModQuizResult, getResult } from './result';
import { type AddonModQuizSupport, canAttempt, checkSupport, needsBrowser } from './support';

const NOTHING_SYNCED: AddonModQuizSyncResult = { warnings: [], attemptFinished: false, updated: false };

/** A quiz: what it asks of people, what the user has done, and the way into an attempt. */
@Component({
  selector: 'addon-mod-quiz-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModQuizIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit, OnDestroy {
  override component = ADDON_MOD_QUIZ_COMPONENT;
  protected override pluginName = 'quiz';
  protected override fetchContentDefaultError = 'addon.mod_quiz.errorgetquiz';
  protected override syncEventName = ADDON_MOD_QUIZ_AUTO_SYNCED;

  /** Absent until everything about it is there. */
  quiz?: AddonModQuizQuizData;
  attempts: AddonModQuizAttempt[] = [];
  bestGrade?: AddonModQuizGetUserBestGradeWSResponse;
  accessRules: string[] = [];
  gradeMethodReadable = '';
  /** When the quiz was synced last, in words. Only for quizzes that can be attempted offline. */
  syncTime?: string;

  support?: AddonModQuizSupport;
  button: AddonModQuizMainButton = { text: '', preventMessages: [] };
  notices: AddonModQuizNotice[] = [];
  /** The grade in the course; absent when there is none to show. */
  result?: AddonModQuizResult;
  /** Whether the way into the attempt is being prepared. */
  showStatusSpinner = true;

  /** The quiz while it is being loaded. It becomes `quiz` when everything about it is there. */
  private candidateQuiz?: AddonModQuizQuizData;
  private quizAccessInfo?: AddonModQuizGetQuizAccessInformationWSResponse;
  private gradebookData?: { grade?: number; feedback?: string };
  /** Whether the user may know the grade of all attempts together. */
  private overallStats = false;
  /** The attempt that the user has just finished, and wants to see reviewed. */
  private autoReview?: AddonModQuizAttemptFinishedData;
  private hasPlayed = false;
  private finishedObserver?: CoreEventObserver;

  /** Whether what the quiz needs can only be had in the browser. */
  get needsBrowser(): boolean {
    return !this.button.text && !!this.support && needsBrowser(this.support);
  }

  /** Whether the last attempt was finished on this device. There is nothing to go on with until the site has it. */
  get isFinishedHere(): boolean {
    const last = this.attempts.at(-1);
    return !!last?.finishedOffline && !last.finished;
  }

  override ngOnInit(): void {
    super.ngOnInit();
    this.finishedObserver = CoreEvents.on(
      ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT,
      (data: AddonModQuizAttemptFinishedData) => {
        if (this.quiz && data.quizId === this.quiz.id) this.autoReview = data;
      },
      this.siteId,
    );
    void this.loadContent(false, true);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.finishedObserver?.off();
  }

  override ionViewDidEnter(): void {
    super.ionViewDidEnter();
    if (this.hasPlayed) void this.refreshAfterPlaying();
    else this.autoReview = undefined;
  }

  override ionViewDidLeave(): void {
    super.ionViewDidLeave();
    this.autoReview = undefined;
  }

  /** Opens the player. What is needed offline is downloaded before. */
  async attemptQuiz(): Promise<void> {
    if (this.showStatusSpinner || !this.quiz) return;
    if (!AddonModQuiz.isQuizOffline(this.quiz) || this.currentStatus === CoreConstants.DOWNLOADED)
      return this.openQuiz();

    this.showStatusSpinner = true;
    try {
      // the download would begin another attempt if this one was submitted elsewhere
      if (AddonModQuiz.hasOpenAttempt(this.attempts) && !(await this.hasBegun(this.quiz.id)))
        return await this.showLoadingAndRefresh();
      await AddonModQuizPrefetchHandler.prefetch(this.module, this.courseId, true);
      if (this.isInSight) await this.openQuiz();
    } catch (error) {
      // An attempt that has begun can go on without the download. The download also fails when only a picture is
      // missing on the site, which must not keep the user out.
      const goesOn = this.hasOffline || (!(error instanceof CoreCanceledError) && (await this.hasBegun(this.quiz.id)));
      if (!this.isInSight) return;
      if (goesOn) await this.openQuiz();
      else void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    } finally {
      this.showStatusSpinner = false;
    }
  }

  private async hasBegun(quizId: number): Promise<boolean> {
    const options = { cmId: this.module.id, readingStrategy: CoreSitesReadingStrategy.PREFER_NETWORK };
    return AddonModQuiz.hasOpenAttempt(await AddonModQuiz.getUserAttempts(quizId, options).catch(() => []));
  }

  async viewAttempt(attemptId: number): Promise<void> {
    await this.openPage(`attempt/${attemptId}`);
  }

  protected async openQuiz(): Promise<void> {
    this.hasPlayed = true;
    await this.openPage('player', { moduleUrl: this.module.url });
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const {
      courseId,
      module: { id: cmId },
    } = this;
    const quiz: AddonModQuizQuizData = await AddonModQuiz.getQuiz(courseId, cmId, { cmId });
    this.gradeMethodReadable = AddonModQuiz.getQuizGradeMethod(quiz.grademethod);
    this.dataRetrieved.emit(quiz);
    this.description = quiz.intro || this.description;
    this.candidateQuiz = quiz;

    if (AddonModQuiz.isQuizOffline(quiz)) {
      if (sync) await this.syncActivity(showErrors);
      // if this fails, the quiz is downloaded again before it is attempted
      void this.setStatusListener().catch(() => (this.showStatusSpinner = false));
      this.syncTime = await AddonModQuizSync.getReadableSyncTime(quiz.id);
      this.hasOffline = await AddonModQuizSync.hasDataToSync(quiz.id);
    } else {
      this.autoReview = undefined;
      this.showStatusSpinner = false;
    }
    await AddonModQuizSync.showSyncWarnings(quiz.id);

    const [accessInfo, types] = await Promise.all([
      AddonModQuiz.getQuizAccessInformation(quiz.id, { cmId }),
      AddonModQuiz.getQuizRequiredQtypes(quiz.id, { cmId }),
    ]);
    this.quizAccessInfo = accessInfo;
    this.accessRules = accessInfo.accessrules;
    this.support = await checkSupport(quiz, accessInfo, types);
    await this.getAttempts(quiz, accessInfo, canAttempt(this.support));
    this.notices = getNotices(quiz, this.support, this.button.preventMessages);
    this.quiz = quiz;
  }

  protected override async invalidateContent(): Promise<void> {
    const { courseId, quiz } = this;
    await Promise.all([
      AddonModQuiz.invalidateQuizData(courseId),
      ...(quiz
        ? [
            AddonModQuiz.invalidateUserAttemptsForUser(quiz.id),
            AddonModQuiz.invalidateQuizAccessInformation(quiz.id),
            AddonModQuiz.invalidateQuizRequiredQtypes(quiz.id),
            AddonModQuiz.invalidateAttemptAccessInformation(quiz.id),
            AddonModQuiz.invalidateCombinedReviewOptionsForUser(quiz.id),
            AddonModQuiz.invalidateUserBestGradeForUser(quiz.id),
            AddonModQuiz.invalidateGradeFromGradebook(courseId),
          ]
        : []),
    ]);
  }

  protected override async logActivity(): Promise<void> {
    if (!this.quiz) return;
    await CoreUtils.ignoreErrors(AddonModQuiz.logViewQuiz(this.quiz.id));
    await this.analyticsLogEvent('mod_quiz_view_quiz');
  }

  protected override showStatus(status: string, previousStatus?: string): void {
    // a download that the end of the app has broken off goes on with the next connection, and the attempt at once
    this.showStatusSpinner = status === CoreConstants.DOWNLOADING && CoreNetwork.isOnline();
    if (status === CoreConstants.DOWNLOADED && previousStatus === CoreConstants.DOWNLOADING)
      void this.showLoadingAndFetch();
  }

  protected override async sync(): Promise<AddonModQuizSyncResult> {
    return this.candidateQuiz ? AddonModQuizSync.syncQuiz(this.candidateQuiz, true) : NOTHING_SYNCED;
  }

  protected override hasSyncSucceed({ attemptFinished, updated }: AddonModQuizSyncResult): boolean {
    if (attemptFinished) this.checkCompletion();
    return updated;
  }

  protected override isRefreshSyncNeeded({ quizId, attemptFinished }: AddonModQuizAutoSyncData): boolean {
    if (attemptFinished) this.checkCompletion();
    return quizId === this.quiz?.id;
  }

  /** @param isSupported Whether the app can show the quiz. */
  private async getAttempts(
    quiz: AddonModQuizQuizData,
    quizAccessInfo: AddonModQuizGetQuizAccessInformationWSResponse,
    isSupported: boolean,
  ): Promise<void> {
    const options = { cmId: this.module.id };
    const [bestGrade, attemptAccessInfo, attempts] = await Promise.all([
      AddonModQuiz.getUserBestGrade(quiz.id, options),
      AddonModQuiz.getAttemptAccessInformation(quiz.id, 0, options),
      AddonModQuiz.getUserAttempts(quiz.id, options),
    ]);
    this.bestGrade = bestGrade;
    this.attempts = await this.treatAttempts(quiz, attempts);

    const last = this.attempts.at(-1);
    const goesOn = AddonModQuiz.hasOpenAttempt(attempts);
    const moreAttempts = goesOn || !attemptAccessInfo.isfinished;
    this.button = getMainButton(quiz, {
      quizAccessInfo,
      attemptAccessInfo,
      hasAttempts: !!last,
      goesOn,
      isPossible: moreAttempts && isSupported,
    });
    this.result =
      last &&
      (await getResult(quiz, {
        bestGrade,
        gradebookData: this.gradebookData,
        method: this.gradeMethodReadable,
        moreAttempts,
        overallStats: this.overallStats,
        cmId: this.module.id,
      }));
  }

  private async treatAttempts(
    quiz: AddonModQuizQuizData,
    attempts: AddonModQuizAttemptWSData[],
  ): Promise<AddonModQuizAttempt[]> {
    if (!attempts.length) {
      quiz.gradeFormatted = AddonModQuiz.formatGrade(quiz.grade, quiz.decimalpoints);
      return [];
    }

    const lastFinished = AddonModQuiz.getLastFinishedAttemptFromList(attempts);
    const { autoReview } = this;
    const isReviewDue =
      !!autoReview &&
      !!lastFinished &&
      lastFinished.id >= autoReview.attemptId &&
      !this.isDestroyed &&
      this.isCurrentView;
    const [options] = await Promise.all([
      AddonModQuiz.getCombinedReviewOptions(quiz.id, { cmId: this.module.id }),
      this.getQuizGrade(),
      isReviewDue && this.goToAutoReview(),
    ]);

    const bestGrade = AddonModQuiz.formatGrade(this.gradebookData?.grade ?? this.bestGrade?.grade, quiz.decimalpoints);
    AddonModQuizHelper.setQuizCalculatedData(quiz, options);
    this.overallStats = !!lastFinished && Number(options.alloptions.marks) >= AddonModQuizMarksDisplay.MARK_AND_MAX;
    const highlight =
      this.overallStats && Number(quiz.grademethod) === AddonModQuizGradeMethods.HIGHEST_GRADE && attempts.length > 1;
    return Promise.all(
      attempts.map((attempt, index) =>
        AddonModQuizHelper.setAttemptCalculatedData(quiz, attempt, highlight, bestGrade, index === attempts.length - 1),
      ),
    );
  }

  /** The grade in the course counts, which a teacher may have changed. */
  private async getQuizGrade(): Promise<void> {
    try {
      const item = await AddonModQuiz.getGradeFromGradebook(this.courseId, this.module.id);
      this.gradebookData = item && {
        grade: safeNumber(Number(item['graderaw'] ?? item['grade'] ?? undefined)),
        feedback: item['feedback'] as string | undefined,
      };
    } catch {
      // without the gradebook, this shows the best grade of the attempts, which is mostly the same
      this.gradebookData = { grade: this.bestGrade?.grade };
    }
  }

  private async refreshAfterPlaying(): Promise<void> {
    this.hasPlayed = false;
    const review = this.autoReview?.synced ? this.goToAutoReview() : undefined;
    this.showLoading = true;
    void this.content?.scrollToTop();
    await review;
    if (this.quiz) await this.whenEditorIsGone(this.quiz.id);
    await CoreUtils.ignoreErrors(this.refreshContent(true));
    this.showLoading = false;
  }

  /** Shows what came of the attempt that was just finished, if the user may see it. */
  private async goToAutoReview(): Promise<void> {
    if (!this.autoReview) return;
    const { attemptId } = this.autoReview;
    this.checkCompletion();
    this.autoReview = undefined;
    if (!this.quizAccessInfo?.canreviewmyattempts) return;

    try {
      await AddonModQuiz.getAttemptReview(attemptId, { cmId: this.module.id });
      if (this.isInSight) await this.openPage(`review/${attemptId}`);
    } catch {
      // the review can't be seen yet
    }
  }

  private async openPage(path: string, params = {}): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_QUIZ_PAGE_NAME}/${this.courseId}/${this.module.id}/${path}`, {
      params,
    });
  }
}
