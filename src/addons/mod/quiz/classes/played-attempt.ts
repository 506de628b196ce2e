import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreAnalytics, type CoreAnalyticsData, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import type { AddonModQuizNavigationQuestion } from '../components/navigation-modal/navigation-modal';
import { ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT, AddonModQuizAttemptStates } from '../constants';
import { AddonModQuiz } from '../services/quiz';
import { AddonModQuizOffline } from '../services/quiz-offline';
import { getSent, hasAnswer, isChecked, setSent } from '../services/quiz-sync/sent-answers';
import { forgetPages } from '../services/quiz-sync/update-download';
import type {
  AddonModQuizAnswers,
  AddonModQuizAttempt,
  AddonModQuizAttemptFinishedData,
  AddonModQuizGetAttemptDataWSResponse,
  AddonModQuizPreflightData,
  AddonModQuizQuizWSData,
  AddonModQuizReadOptions,
} from '../types';

/**
 * Makes the answers of a page as the site wants them, which sends their files, or as they wait on the device, with copies
 * of the files. When the page has been refused as outdated, it gets the questions as the site has them now, and leaves out
 * those that were only answered elsewhere since.
 */
export type AddonModQuizAnswerMaker = (
  forDevice: boolean,
  questions?: CoreQuestionRecord[],
) => Promise<AddonModQuizAnswers>;

/**
 * Answers were changed after the site had checked them, and don't count. The site has the others of the page. This
 * happens when its answer to "Check" was lost.
 */
export class AddonModQuizCheckedBeforeError extends CoreWSError {
  constructor() {
    super({ message: Translate.instant('addon.mod_quiz.errorsaveattempt'), errorcode: 'checkedbefore' });
  }
}

/** An attempt that somebody is working on: its pages, and the way of the answers to the site or to the device. */
export class AddonModQuizPlayedAttempt {
  /** Answers may still be on their way when the user goes to another account. */
  private readonly siteId = CoreSites.getCurrentSiteId();

  /** @param offline Whether everything happens on the device, to be sent later. */
  constructor(
    readonly quiz: AddonModQuizQuizWSData,
    public attempt: AddonModQuizAttempt,
    readonly preflightData: AddonModQuizPreflightData,
    readonly offline: boolean,
  ) {}

  get currentPage(): number {
    return this.attempt.currentpage ?? 0;
  }

  get isInProgress(): boolean {
    return this.attempt.state === AddonModQuizAttemptStates.IN_PROGRESS;
  }

  /** Whether the pages can't be seen any more, only the summary. */
  get showsSummaryOnly(): boolean {
    return this.attempt.state === AddonModQuizAttemptStates.OVERDUE || !!this.attempt.finishedOffline;
  }

  get options(): AddonModQuizReadOptions {
    const readingStrategy = this.offline
      ? CoreSitesReadingStrategy.PREFER_CACHE
      : CoreSitesReadingStrategy.ONLY_NETWORK;
    return { cmId: this.quiz.coursemodule, readingStrategy, siteId: this.siteId };
  }

  async readPage(page: number): Promise<AddonModQuizGetAttemptDataWSResponse> {
    const { quiz, preflightData, options } = this;
    const isSequential = AddonModQuiz.isNavigationSequential(quiz);
    // such a quiz only shows a page after the site was told that the user has reached it
    if (isSequential) await this.logViewPage(page);

    const data = await AddonModQuiz.getAttemptData(this.attempt.id, page, preflightData, options);
    this.attempt = { ...data.attempt, finishedOffline: this.attempt.finishedOffline, currentpage: page };
    if (this.offline) await AddonModQuizOffline.loadQuestionsLocalStates(this.attempt.id, data.questions, this.siteId);
    if (!isSequential) void this.logViewPage(page);
    return data;
  }

  /** All questions with their states, also those that only this device knows. */
  async readSummary(): Promise<AddonModQuizNavigationQuestion[]> {
    const questions = await AddonModQuiz.getAttemptSummary(this.attempt.id, this.preflightData, {
      ...this.options,
      loadLocal: this.offline,
    });
    return questions.map((question) => ({
      ...question,
      stateClass: CoreQuestionHelper.getQuestionStateClass(question.state ?? ''),
    }));
  }

  /** Finds out what has become of the attempt. */
  async refresh(): Promise<void> {
    const attempts = await AddonModQuiz.getUserAttempts(this.quiz.id, this.options);
    this.attempt = attempts.find(({ id }) => id === this.attempt.id) ?? this.attempt;
  }

  /** @param typed The questions that were answered here; by default all. */
  async save(makeAnswers: AddonModQuizAnswerMaker, finish = false, timeUp = false, typed?: number[]): Promise<void> {
    const { quiz, attempt, preflightData, offline, siteId } = this;
    const save = (answers: AddonModQuizAnswers): Promise<void> =>
      AddonModQuiz.processAttempt(quiz, attempt, answers, preflightData, finish, timeUp, offline, siteId);
    if (offline) return save(await makeAnswers(true));
    const leaving = { quiz, attempt, preflightData, answers: makeAnswers(true), typed, finish, siteId };
    await AddonModQuiz.keepWhile(leaving, () => this.send(makeAnswers, save, timeUp));
  }

  /** Tells the rest of the app that the attempt was submitted, or that its time is over. */
  tellFinished(siteId: string): void {
    const { quiz, attempt, offline } = this;
    const data: AddonModQuizAttemptFinishedData = { quizId: quiz.id, attemptId: attempt.id, synced: !offline };
    CoreEvents.trigger(ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT, data, siteId);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'quiz' });
  }

  /**
   * Has the site do something with the answers of a page at once, such as to check them.
   *
   * @param button What tells the site what to do.
   * @param typed The questions that were answered here; by default all.
   */
  async sendAtOnce(
    makeAnswers: AddonModQuizAnswerMaker,
    button: AddonModQuizAnswers = {},
    typed?: number[],
  ): Promise<void> {
    const {
      quiz,
      attempt,
      attempt: { id },
      preflightData,
      siteId,
    } = this;
    const process = (answers: AddonModQuizAnswers): Promise<void> =>
      AddonModQuiz.processAttempt(quiz, attempt, { ...answers, ...button }, preflightData, false, false, false, siteId);
    // kept without the button: nothing is checked later without the user
    if (!this.offline)
      return AddonModQuiz.keepWhile({ quiz, attempt, preflightData, answers: makeAnswers(true), typed, siteId }, () =>
        this.send(makeAnswers, process),
      );

    await this.send(makeAnswers, async (answers) => {
      const questions = AddonModQuizOffline.classifyAnswersInQuestions(answers);
      // remembered, as the page stays as it is if it can't be read again, and more is answered on it
      const sent = await getSent(id, siteId);
      await setSent(id, { ...sent, versions: [...sent.versions, answers] }, siteId);
      await process(answers);
      // the site has these answers now, and would refuse the copies on the device as outdated
      const slots = Object.keys(questions).map(Number);
      await Promise.all(slots.map((slot) => AddonModQuizOffline.removeQuestionAndAnswers(id, slot, siteId)));
      await forgetPages(attempt, questions, siteId);
    });
    // the stored list of questions is from before these answers
    await CoreUtils.ignoreErrors(
      AddonModQuiz.getAttemptSummary(id, this.preflightData, {
        ...this.options,
        readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      }),
    );
  }

  /**
   * Sends answers. If the site refuses them because it has moved on since the page was read, this tries once more. When
   * the line breaks before that, they have not arrived, and wait.
   *
   * @param timeUp Whether nobody can answer again, if the site has checked some of them before they were changed.
   */
  private async send(
    makeAnswers: AddonModQuizAnswerMaker,
    process: (answers: AddonModQuizAnswers) => Promise<void>,
    timeUp = false,
  ): Promise<void> {
    try {
      await process(await makeAnswers(false));
    } catch (error) {
      if (!(error instanceof CoreWSError) || error.errorcode !== 'submissionoutofsequencefriendlymessage') throw error;
      const questions = await this.readQuestions().catch((failure: unknown) => {
        throw CoreUtils.isWebServiceError(failure) ? error : failure;
      });
      const answers = await makeAnswers(false, questions);
      const given = Object.keys(answers).map((name) => CoreQuestion.getQuestionSlotFromName(name));
      const checked = questions.filter((question) => isChecked(question) && given.includes(question.slot));
      const slots = checked.map(({ slot }) => slot);
      const open = Object.entries(answers).filter(
        ([name]) => !slots.includes(CoreQuestion.getQuestionSlotFromName(name)),
      );
      await process(Object.fromEntries(open));
      if (!timeUp && checked.some((question) => !hasAnswer(question, answers)))
        throw new AddonModQuizCheckedBeforeError();
    }
  }

  /** The questions of the current page, as the site has them now. */
  async readQuestions(): Promise<CoreQuestionRecord[]> {
    const { quiz, attempt, preflightData, currentPage, options } = this;
    return AddonModQuiz.getCurrentQuestions(quiz, attempt, preflightData, [currentPage], options);
  }

  async logViewSummary(): Promise<void> {
    await CoreUtils.ignoreErrors(AddonModQuiz.logViewAttemptSummary(this.attempt.id, this.preflightData, this.quiz.id));
    await this.logEvent('mod_quiz_view_attempt_summary', 'summary');
  }

  private async logViewPage(page: number): Promise<void> {
    await CoreUtils.ignoreErrors(
      AddonModQuiz.logViewAttempt(this.attempt.id, page, this.preflightData, this.offline, this.siteId),
    );
    await this.logEvent('mod_quiz_view_attempt', 'attempt', { page });
  }

  private async logEvent(ws: string, pageName: string, data: CoreAnalyticsData = {}): Promise<void> {
    const {
      quiz: { id: quizid, name, coursemodule },
      attempt: { id },
    } = this;
    const page = data['page'] ? `&page=${data['page']}` : '';
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws,
      name,
      data: { id, quizid, ...data, category: 'quiz' },
      url: `/mod/quiz/${pageName}.php?attempt=${id}&cmid=${coursemodule}${page}`,
    });
  }
}
