import { Injectable } from '@angular/core';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import {
  ADDON_MOD_QUIZ_NO_PAGE,
  ADDON_MOD_QUIZ_PAGE_NAME,
  AddonModQuizAttemptStates,
  AddonModQuizMarksDisplay,
} from '../constants';
import type {
  AddonModQuizAttempt,
  AddonModQuizAttemptWSData,
  AddonModQuizCombinedReviewOptions,
  AddonModQuizGetQuizAccessInformationWSResponse,
  AddonModQuizPreflightData,
  AddonModQuizQuizData,
  AddonModQuizQuizWSData,
  AddonModQuizReadOptions,
} from '../types';
import { AddonModQuizAccessRuleDelegate } from './access-rules-delegate';
import { AddonModQuiz } from './quiz';
import { AddonModQuizOffline } from './quiz-offline';

/** Time for the form to be there again before an error covers it, in milliseconds. */
const ERROR_DELAY = 100;

/** The way into an attempt, past the access rules, and what the pages show of quizzes and attempts. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizHelperProvider {
  /**
   * Starts an attempt, or goes on with one. Asks the user for what the access rules want to know, again and again until
   * the site takes it.
   *
   * @param preflightData Is filled.
   * @param attempt The attempt to go on with.
   * @param title Key of the title under which the user is asked.
   * @param isWanted Whether the user still waits for the attempt.
   */
  async getAndCheckPreflightData(
    quiz: AddonModQuizQuizWSData,
    accessInfo: AddonModQuizGetQuizAccessInformationWSResponse,
    preflightData: AddonModQuizPreflightData,
    attempt?: AddonModQuizAttempt,
    offline?: boolean,
    prefetch?: boolean,
    title?: string,
    siteId?: string,
    retrying?: boolean,
    isWanted = (): boolean => true,
  ): Promise<AddonModQuizAttempt> {
    const rules = accessInfo.activerulenames ?? [];
    const isRequired = await AddonModQuizAccessRuleDelegate.isPreflightCheckRequired(
      rules,
      quiz,
      attempt,
      prefetch,
      siteId,
    );
    if (isRequired)
      Object.assign(preflightData, await this.getPreflightData(quiz, accessInfo, attempt, prefetch, title, siteId));
    await AddonModQuizAccessRuleDelegate.getFixedPreflightData(rules, quiz, preflightData, attempt, prefetch, siteId);

    try {
      return await this.validatePreflightData(quiz, accessInfo, preflightData, attempt, offline, prefetch, siteId);
    } catch (failure) {
      if (prefetch) throw failure;
      const begun = attempt ? undefined : await this.findBegunAttempt(quiz, siteId);
      // the user has gone to another page, where no questions about the quiz should come up
      if (!isWanted()) throw failure;
      let error = failure;
      if (begun) {
        try {
          return await this.validatePreflightData(quiz, accessInfo, preflightData, begun, offline, prefetch, siteId);
        } catch (refusal) {
          error = refusal;
        }
      }
      if (retrying && !isRequired) throw error;
      setTimeout(() => void CoreDomUtils.showErrorModalDefault(error, 'core.error', true), ERROR_DELAY);
      return this.getAndCheckPreflightData(
        quiz,
        accessInfo,
        preflightData,
        attempt ?? begun,
        offline,
        prefetch,
        title,
        siteId,
        true,
        isWanted,
      );
    }
  }

  /**
   * Asks the user for what the access rules want to know. Rejects when the user cancels, or when the app doesn't know a
   * rule.
   */
  async getPreflightData(
    quiz: AddonModQuizQuizWSData,
    accessInfo: AddonModQuizGetQuizAccessInformationWSResponse,
    attempt?: AddonModQuizAttempt,
    prefetch = false,
    title?: string,
    siteId?: string,
  ): Promise<AddonModQuizPreflightData> {
    const rules = accessInfo.activerulenames ?? [];
    const unsupported = AddonModQuiz.getUnsupportedRules(rules);
    if (unsupported.length) {
      throw new CoreError(
        `${Translate.instant('addon.mod_quiz.errorrulesnotsupported')} ${JSON.stringify(unsupported)}`,
      );
    }

    const { AddonModQuizPreflightModalComponent } =
      await import('../components/preflight-modal/preflight-modal.module');
    const data = await CoreDomUtils.openModal<AddonModQuizPreflightData>({
      component: AddonModQuizPreflightModalComponent,
      componentProps: { title, quiz, attempt, prefetch, siteId, rules },
    });
    if (!data) throw new CoreCanceledError();
    return data;
  }

  /**
   * Shows the site what the access rules want to know, by opening the attempt or starting one. Answers that attempt.
   */
  async validatePreflightData(
    quiz: AddonModQuizQuizWSData,
    accessInfo: AddonModQuizGetQuizAccessInformationWSResponse,
    preflightData: AddonModQuizPreflightData,
    attempt?: AddonModQuizAttempt,
    offline = false,
    prefetch = false,
    siteId?: string,
  ): Promise<AddonModQuizAttempt> {
    const rules = accessInfo.activerulenames ?? [];
    try {
      const opened = attempt
        ? await this.openAttempt(quiz, attempt, preflightData, offline, siteId)
        : await AddonModQuiz.startAttempt(quiz.id, preflightData, false, siteId);
      void AddonModQuizAccessRuleDelegate.notifyPreflightCheckPassed(
        rules,
        quiz,
        opened,
        preflightData,
        prefetch,
        siteId,
      );
      return opened;
    } catch (error) {
      // waited for, as a rule may want to ask the user now
      if (CoreUtils.isWebServiceError(error)) {
        await AddonModQuizAccessRuleDelegate.notifyPreflightCheckFailed(
          rules,
          quiz,
          attempt,
          preflightData,
          prefetch,
          siteId,
        );
      }
      throw error;
    }
  }

  /** Adds what the pages show of a quiz. To be called before `setAttemptCalculatedData`. */
  setQuizCalculatedData(
    quiz: AddonModQuizQuizWSData,
    { someoptions, alloptions }: AddonModQuizCombinedReviewOptions,
  ): AddonModQuizQuizData {
    const { sumgrades, grade, decimalpoints, attempts, hasfeedback } = quiz;
    const showGradeColumn =
      Number(someoptions.marks) >= AddonModQuizMarksDisplay.MARK_AND_MAX && AddonModQuiz.quizHasGrades(quiz);
    return Object.assign(quiz, {
      sumGradesFormatted: AddonModQuiz.formatGrade(sumgrades, decimalpoints),
      gradeFormatted: AddonModQuiz.formatGrade(grade, decimalpoints),
      showAttemptColumn: attempts !== 1,
      showGradeColumn,
      showMarkColumn: showGradeColumn && grade !== sumgrades,
      showFeedbackColumn: !!hasfeedback && !!alloptions.overallfeedback,
    });
  }

  /**
   * Adds what the pages show of an attempt.
   *
   * @param highlight Whether to mark attempts with the best grade.
   * @param bestGrade The best grade, as it is written.
   * @param isLastAttempt Whether it may have been finished on this device without the site knowing.
   */
  async setAttemptCalculatedData(
    quiz: AddonModQuizQuizData,
    attempt: AddonModQuizAttemptWSData,
    highlight = false,
    bestGrade?: string,
    isLastAttempt = true,
    siteId?: string,
  ): Promise<AddonModQuizAttempt> {
    const result: AddonModQuizAttempt = attempt;
    const { sumgrades, state } = attempt;
    const { decimalpoints } = quiz;
    if (isLastAttempt) result.finishedOffline = await AddonModQuiz.isAttemptFinishedOffline(attempt.id, siteId);
    result.rescaledGrade = AddonModQuiz.rescaleGrade(sumgrades, quiz, false);
    const finished = (result.finished = AddonModQuiz.isAttemptFinished(state));
    result.readableState = AddonModQuiz.getAttemptReadableState(quiz, result);
    result.readableMark = quiz.showMarkColumn && finished ? AddonModQuiz.formatGrade(sumgrades, decimalpoints) : '';
    result.readableGrade = '';
    if (quiz.showGradeColumn && finished) {
      const { readableGrade } = Object.assign(result, {
        readableGrade: AddonModQuiz.formatGrade(Number(result.rescaledGrade), decimalpoints),
      });
      result.highlightGrade =
        highlight && !attempt.preview && state === AddonModQuizAttemptStates.FINISHED && readableGrade === bestGrade;
    }
    return result;
  }

  /** What the site says about the marks for a question, as HTML. */
  getQuestionMarkFromHtml(html: string): string | undefined {
    return CoreDomUtils.getContentsOfElement(CoreDomUtils.convertToElement(html), '.grade');
  }

  /** @param options With the page to ask for, which may be stored already. */
  async getQuizIdByAttemptId(
    attemptId: number,
    options?: AddonModQuizReadOptions & { page?: number },
  ): Promise<number> {
    const { attempt } = await AddonModQuiz.getAttemptReview(attemptId, options);
    if (!attempt.quiz) throw new CoreError('Cannot get quiz ID.');
    return attempt.quiz;
  }

  /** Opens the review of an attempt that something points to. Shows it when that fails. */
  async handleReviewLink(
    attemptId: number,
    page?: number,
    quizId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const loading = await CoreDomUtils.showModalLoading();
    const shownPage = page === undefined || isNaN(page) ? ADDON_MOD_QUIZ_NO_PAGE : page;
    try {
      // a notification tells of points or a comment that the device may not have yet
      await CoreUtils.ignoreErrors(AddonModQuiz.invalidateAttemptReview(attemptId, siteId));
      quizId ??= await this.getQuizIdByAttemptId(attemptId, { page: shownPage, siteId });
      const { id, course } = await CoreCourse.getModuleBasicInfoByInstance(quizId, 'quiz', {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      });
      await CoreNavigator.navigateToSitePath(`${ADDON_MOD_QUIZ_PAGE_NAME}/${course}/${id}/review/${attemptId}`, {
        params: { page: shownPage },
        siteId,
      });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'An error occurred while loading the required data.');
    } finally {
      await loading.dismiss();
    }
  }

  /**
   * Finds an attempt that has begun although the site's answer was lost. Its time may be running, and the site would
   * refuse another one.
   */
  private async findBegunAttempt(
    { id, coursemodule: cmId }: AddonModQuizQuizWSData,
    siteId?: string,
  ): Promise<AddonModQuizAttempt | undefined> {
    const options = { cmId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const last = (await AddonModQuiz.getUserAttempts(id, options).catch(() => [])).at(-1);
    return AddonModQuiz.isAttemptFinished(last?.state) ? undefined : last;
  }

  /** Reads the part of an attempt that the user sees first, which proves that the access rules are content. */
  private async openAttempt(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttempt,
    preflightData: AddonModQuizPreflightData,
    offline: boolean,
    siteId?: string,
  ): Promise<AddonModQuizAttempt> {
    const readingStrategy = offline ? CoreSitesReadingStrategy.PREFER_CACHE : CoreSitesReadingStrategy.ONLY_NETWORK;
    const options: AddonModQuizReadOptions = { cmId: quiz.coursemodule, readingStrategy, siteId };
    if (attempt.state === AddonModQuizAttemptStates.OVERDUE || attempt.finishedOffline) {
      await AddonModQuiz.getAttemptSummary(attempt.id, preflightData, options);
      return attempt;
    }

    await AddonModQuiz.getAttemptData(attempt.id, attempt.currentpage ?? 0, preflightData, options);
    if (offline) {
      const stored = await AddonModQuizOffline.getAttemptById(attempt.id, siteId).catch(() => undefined);
      attempt.currentpage = stored?.currentpage ?? attempt.currentpage;
    }
    return attempt;
  }
}

export const AddonModQuizHelper = makeSingletonProxy(AddonModQuizHelperProvider);
