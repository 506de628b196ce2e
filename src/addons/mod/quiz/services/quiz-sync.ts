import { Injectable } from '@angular/core';
import { askSite } from '@/core/classes/arrived';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreFile } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_QUIZ_AUTO_SYNCED,
  ADDON_MOD_QUIZ_COMPONENT,
  ADDON_MOD_QUIZ_SYNC_INTERVAL,
  AddonModQuizAttemptStates,
} from '../constants';
import type {
  AddonModQuizAttemptWSData,
  AddonModQuizAutoSyncData,
  AddonModQuizPreflightData,
  AddonModQuizQuizWSData,
  AddonModQuizReadOptions,
  AddonModQuizSyncResult,
} from '../types';
import { ADDON_MOD_QUIZ_ATTEMPTS_TABLE, type AddonModQuizOfflineAttempt } from './database';
import { AddonModQuizPrefetchHandler } from './handlers/prefetch';
import { AddonModQuiz } from './quiz';
import { AddonModQuizOffline, type AddonModQuizQuestionAnswers } from './quiz-offline';
import { type AddonModQuizEssays, findEssays } from './quiz-sync/essays';
import {
  type AddonModQuizSent,
  forgetSent,
  getSent,
  hasAnswer,
  isChecked,
  setSent,
  showsOther,
  toSequenceChecks,
} from './quiz-sync/sent-answers';
import { updateDownload } from './quiz-sync/update-download';

/** Which question of its attempt a field belongs to; this stands for none. */
const NO_SLOT = -1;

interface SyncContext {
  quiz: AddonModQuizQuizWSData;
  siteId: string;
  askPreflight: boolean;
  options: AddonModQuizReadOptions;
  warnings: string[];
}

/** What a sync has done with the attempt on the device. */
interface SyncOutcome {
  /** The attempt as the site had it before. */
  onlineAttempt?: AddonModQuizAttemptWSData;
  /** The attempt that the device no longer needs. */
  settledAttemptId?: number;
  /** Whether the site has got something, now or before the device knew. */
  isSent?: boolean;
  /** Whether the site had its end already, though the device didn't know. */
  isFinishedBefore?: boolean;
  /** Those on the pages whose answers were sent. */
  questions?: CoreQuestionRecord[];
}

const ATTEMPTS: CoreCourseActivityTable<AddonModQuizOfflineAttempt> = {
  table: ADDON_MOD_QUIZ_ATTEMPTS_TABLE,
  idColumn: 'quizid',
  getTexts: async (attempt, siteId) => (await findEssaysOfAttempt(attempt, siteId)).texts,
  getFolders: async (attempt, siteId) => (await findEssaysOfAttempt(attempt, siteId)).folders,
  deleteMore: ({ id }, siteId) => AddonModQuizOffline.removeAttemptAndAnswers(id, siteId),
};

/** Sends the attempts that were made on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModQuizSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_QUIZ_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_QUIZ_SYNC_INTERVAL;
  /** Nobody has to wait for his answers while the time of his attempt is running. */
  protected override readonly canSendTwice = true;
  protected override componentTranslatableString = 'quiz';
  protected override readonly tables = [ATTEMPTS];

  constructor() {
    super('AddonModQuizSyncProvider');
  }

  async hasDataToSync(quizId: number, siteId?: string): Promise<boolean> {
    const attempts = await AddonModQuizOffline.getQuizAttempts(quizId, siteId).catch(() => []);
    return attempts.length > 0;
  }

  /** @param force Whether to sync also those that were synced a moment ago. */
  async syncAllQuizzes(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all quizzes', (id) => this.syncQuizzesOfSite(force, id), siteId);
  }

  override async isSyncNeeded(quizId: number, siteId?: string): Promise<boolean> {
    return (
      (await super.isSyncNeeded(quizId, siteId)) ||
      this.hasChangedSinceSync(quizId, await AddonModQuizOffline.getQuizAttempts(quizId, siteId), siteId)
    );
  }

  async syncQuizIfNeeded(
    quiz: AddonModQuizQuizWSData,
    askPreflight = false,
    siteId?: string,
  ): Promise<AddonModQuizSyncResult | undefined> {
    return (await this.isSyncNeeded(quiz.id, siteId)) ? this.syncQuiz(quiz, askPreflight, siteId) : undefined;
  }

  /** @param askPreflight Whether the user can be asked for what the access rules want to know. */
  async syncQuiz(
    quiz: AddonModQuizQuizWSData,
    askPreflight = false,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModQuizSyncResult> {
    return this.startSync(
      quiz.id,
      siteId,
      () => this.performSync(quiz, askPreflight, siteId),
      ADDON_MOD_QUIZ_COMPONENT,
    );
  }

  private async syncQuizzesOfSite(force: boolean, siteId: string): Promise<void> {
    const attempts = CoreUtils.uniqueArray(await AddonModQuizOffline.getAllAttempts(siteId), 'quizid');
    await CoreUtils.allPromises(
      attempts.map(async ({ quizid, courseid }) => {
        if (CoreSync.holdsUp(ADDON_MOD_QUIZ_COMPONENT, quizid, siteId)) return;

        const result = await this.syncUnlessDeleted(quizid, siteId, async () => {
          const quiz = await AddonModQuiz.getQuizById(courseid, quizid, { siteId });
          return force ? this.syncQuiz(quiz, false, siteId) : this.syncQuizIfNeeded(quiz, false, siteId);
        });
        if (!result) return;

        const { attemptFinished, warnings } = result;
        const data: AddonModQuizAutoSyncData = { quizId: quizid, attemptFinished, warnings };
        await this.keepSyncWarnings(quizid, warnings, siteId); // the quiz shows them when it is opened
        CoreEvents.trigger(ADDON_MOD_QUIZ_AUTO_SYNCED, data, siteId);
      }),
    );
  }

  private async performSync(
    quiz: AddonModQuizQuizWSData,
    askPreflight: boolean,
    siteId: string,
  ): Promise<AddonModQuizSyncResult> {
    // views that can't be sent wait for the next sync
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_QUIZ_COMPONENT, quiz.id, siteId));

    const options = { cmId: quiz.coursemodule, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
    const context: SyncContext = { quiz, siteId, askPreflight, options, warnings: [] };
    const attempts = await AddonModQuizOffline.getQuizAttempts(quiz.id, siteId);
    const syncs = attempts.length ? [] : [this.finishSync(context, {})];
    // one after the other, as each may ask the user for something
    for (const attempt of attempts) {
      const sync = this.syncAttempt(attempt, context).then((outcome) => this.finishSync(context, outcome));
      syncs.push(sync);
      await CoreUtils.ignoreErrors(sync); // one that can't be sent doesn't hold up the others
    }
    await this.waitForChanges(quiz.id, context, syncs, siteId);

    // without a connection, there was nothing to send, but nobody knows what the site has
    if (CoreNetwork.isOnline()) await CoreUtils.ignoreErrors(this.setSyncTime(quiz.id, siteId));
    const results = await Promise.all(syncs);
    return {
      warnings: context.warnings,
      attemptFinished: results.some(({ attemptFinished }) => attemptFinished),
      updated: results.some(({ updated }) => updated),
    };
  }

  private async syncAttempt(offlineAttempt: AddonModQuizOfflineAttempt, context: SyncContext): Promise<SyncOutcome> {
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError(Translate.instant('core.cannotconnect'));

    const { quiz, siteId, options } = context;
    const { id } = offlineAttempt;
    const isFinishedOffline = !!offlineAttempt.finished;
    const sent = await getSent(id, siteId);
    const onlineAttempt = (await AddonModQuiz.getUserAttempts(quiz.id, options)).find((attempt) => attempt.id === id);
    let answers = await readAnswers(id, siteId);
    if (!onlineAttempt || AddonModQuiz.isAttemptFinished(onlineAttempt.state)) {
      const shown = Object.keys(answers).length ? await readReview(id, options) : [];
      const waiting = AddonModQuizOffline.extractAnswersFromQuestions(answers);
      // This device may have finished the attempt itself, if the site's answer to that was lost. The answers came with it.
      const isFinishedBefore =
        onlineAttempt?.state === AddonModQuizAttemptStates.FINISHED &&
        !!sent.end &&
        isFinishedOffline &&
        !shown.some((question) => showsOther(question, waiting));
      const isAllKnown = !Object.keys(dropKnownAnswers(answers, CoreUtils.arrayToObject(shown, 'slot'))).length;
      if (!isFinishedBefore && !isAllKnown) await this.drop(answers, 'addon.mod_quiz.warningattemptfinished', context);
      return { onlineAttempt, settledAttemptId: id, isSent: isFinishedBefore, isFinishedBefore };
    }

    if (!Object.keys(answers).length && !isFinishedOffline) return { onlineAttempt, settledAttemptId: id };

    const accessInfo = await AddonModQuiz.getQuizAccessInformation(quiz.id, options);
    const preflightData = await AddonModQuizPrefetchHandler.getPreflightData(
      quiz,
      accessInfo,
      onlineAttempt,
      context.askPreflight,
      'core.settings.synchronization',
      siteId,
    );
    const pages = AddonModQuiz.getPagesFromLayoutAndQuestions(onlineAttempt.layout, answers);
    const questions = CoreUtils.arrayToObject(
      await AddonModQuiz.getCurrentQuestions(quiz, onlineAttempt, preflightData, pages, options),
      'slot',
    );

    // the types of questions are loaded with the first question, and there may have been none since the app has started
    await CoreQuestionDelegate.whenHandlersUpdated();
    answers = dropKnownAnswers(answers, questions);
    if (!Object.keys(answers).length && !isFinishedOffline)
      return { onlineAttempt, settledAttemptId: id, isSent: true, questions: Object.values(questions) };

    const valid = this.takeValidAnswers(answers, questions, sent);
    const slots = Object.keys(valid).map(Number);
    const isComplete =
      slots.length === Object.keys(answers).length &&
      !(isFinishedOffline && (await this.hasGoneOn(id, sent, preflightData, options)));
    const finish = isFinishedOffline && isComplete;
    if (!isComplete) {
      const outdated = Object.fromEntries(Object.entries(answers).filter(([slot]) => !(slot in valid)));
      const key = isFinishedOffline
        ? 'addon.mod_quiz.warningdatadiscardedfromfinished'
        : 'addon.mod_quiz.warningdatadiscarded';
      await this.drop(outdated, key, context);
    }
    await Promise.all(
      slots.map((slot) =>
        CoreQuestionDelegate.prepareSyncData(
          questions[slot],
          valid[slot].answers,
          ADDON_MOD_QUIZ_COMPONENT,
          quiz.coursemodule,
          siteId,
        ),
      ),
    );

    const data = AddonModQuizOffline.extractAnswersFromQuestions(valid);
    const end = finish ? toSequenceChecks(slots.map((slot) => questions[slot])) : undefined;
    await setSent(id, { ...sent, versions: [...sent.versions, data], end }, siteId);
    try {
      // Somebody may have gone on with an attempt on another device. If this were more than a save, the site would refuse
      // the page that is open there.
      if (sent.isOnline && !finish) await AddonModQuiz.saveAttemptOnline(id, data, preflightData, siteId);
      else await AddonModQuiz.processAttempt(quiz, onlineAttempt, data, preflightData, finish, false, false, siteId);
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) await setSent(id, sent, siteId);
      throw error;
    }
    if (!finish)
      await CoreUtils.ignoreErrors(
        AddonModQuiz.logViewAttempt(id, offlineAttempt.currentpage, preflightData, false, siteId),
      );
    return { onlineAttempt, settledAttemptId: id, isSent: true, questions: Object.values(questions) };
  }

  /** Warns that answers are dropped, and keeps the essays among them: the others are soon given again. */
  private async drop(
    answers: Record<number, AddonModQuizQuestionAnswers>,
    key: string,
    { quiz, siteId, warnings }: SyncContext,
  ): Promise<void> {
    const warning = Translate.instant(key);
    warnings.push(warning);
    const { texts, folders } = await findEssays(answers, quiz.coursemodule, siteId);
    // the warning does not name the quiz
    if (texts.length) await CoreRefusedWork.keep(warning, [quiz.name, ...texts], siteId, folders);
    await CoreUtils.allPromisesIgnoringErrors(folders.map((folder) => CoreFile.removeDir(folder)));
  }

  /**
   * The answers to questions that nobody has answered elsewhere since, ready for the site. What the device holds stays as
   * it is.
   */
  private takeValidAnswers(
    answers: Record<number, AddonModQuizQuestionAnswers>,
    questions: Record<number, CoreQuestionRecord | undefined>,
    { versions }: AddonModQuizSent,
  ): Record<number, AddonModQuizQuestionAnswers> {
    const waiting = AddonModQuizOffline.extractAnswersFromQuestions(answers);
    return Object.fromEntries(
      Object.entries(answers).flatMap(([slot, { answers: given, prefix }]) => {
        const question = questions[Number(slot)];
        const isValid =
          question &&
          !isChecked(question) &&
          (CoreQuestionDelegate.validateSequenceCheck(question, String(given[':sequencecheck'] ?? '')) ||
            [waiting, ...versions].some((version) => hasAnswer(question, version)));
        return isValid
          ? [[slot, { answers: { ...given, ':sequencecheck': String(question.sequencecheck) }, prefix }]]
          : [];
      }),
    );
  }

  /** Whether somebody has answered questions since the end of an attempt was sent: then he decides about the end. */
  private async hasGoneOn(
    attemptId: number,
    { end }: AddonModQuizSent,
    preflightData: AddonModQuizPreflightData,
    options: AddonModQuizReadOptions,
  ): Promise<boolean> {
    if (!end) return false;
    const questions = await AddonModQuiz.getAttemptSummary(attemptId, preflightData, options);
    return questions.some(({ slot, sequencecheck }) => slot in end && sequencecheck !== end[slot]);
  }

  private async finishSync(
    { quiz, siteId, options }: SyncContext,
    outcome: SyncOutcome,
  ): Promise<Omit<AddonModQuizSyncResult, 'warnings'>> {
    const { onlineAttempt, settledAttemptId, isSent = false, isFinishedBefore = false, questions = [] } = outcome;
    await CoreUtils.ignoreErrors(AddonModQuiz.invalidateAllQuizData(quiz.id, quiz.course, settledAttemptId, siteId));

    if (settledAttemptId) {
      await Promise.all([
        AddonModQuizOffline.removeAttemptAndAnswers(settledAttemptId, siteId),
        ...questions.map((question) =>
          CoreQuestionDelegate.deleteOfflineData(question, ADDON_MOD_QUIZ_COMPONENT, quiz.coursemodule, siteId),
        ),
      ]);
      await forgetSent(settledAttemptId, siteId);
    }
    // the answers were sent, so an error of the download is ignored
    if (isSent) await CoreUtils.ignoreErrors(updateDownload(quiz, onlineAttempt, questions, siteId));

    let attemptFinished = isFinishedBefore;
    if (onlineAttempt && !AddonModQuiz.isAttemptFinished(onlineAttempt.state)) {
      // an error here must not keep the warnings from the user
      const attempts = await AddonModQuiz.getUserAttempts(quiz.id, options).catch(() => []);
      attemptFinished = AddonModQuiz.isAttemptFinished(attempts.find(({ id }) => id === onlineAttempt.id)?.state);
    }
    return { attemptFinished, updated: isSent || !!settledAttemptId };
  }
}

export const AddonModQuizSync = makeSingletonProxy(AddonModQuizSyncProvider);

/** The questions of an attempt that is over, with essays as they were written; none if the site doesn't show them. */
async function readReview(attemptId: number, options: AddonModQuizReadOptions): Promise<CoreQuestionRecord[]> {
  const site = await CoreSites.getSite(options.siteId);
  if (!site.wsAvailable('mod_quiz_get_attempt_review')) return [];
  const asWritten = { ...options, readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN };
  return askSite(async () => (await AddonModQuiz.getAttemptReview(attemptId, asWritten)).questions);
}

/** The answers of an attempt by the slots of their questions. */
async function readAnswers(attemptId: number, siteId: string): Promise<Record<number, AddonModQuizQuestionAnswers>> {
  const rows = await AddonModQuizOffline.getAttemptAnswers(attemptId, siteId);
  const answers = AddonModQuizOffline.classifyAnswersInQuestions(CoreQuestion.convertAnswersArrayToObject(rows));
  delete answers[NO_SLOT];
  return answers;
}

/** Leaves out the answers that the site has as well. Only it can tell whether it has files that wait. */
function dropKnownAnswers(
  answers: Record<number, AddonModQuizQuestionAnswers>,
  questions: Record<number, CoreQuestionRecord | undefined>,
): Record<number, AddonModQuizQuestionAnswers> {
  const waiting = AddonModQuizOffline.extractAnswersFromQuestions(answers);
  return Object.fromEntries(
    Object.entries(answers).filter(([slot, { answers: given }]) => {
      const question = questions[Number(slot)];
      return !question || 'attachments_offline' in given || !hasAnswer(question, waiting);
    }),
  );
}

async function findEssaysOfAttempt(
  { id, cmid }: AddonModQuizOfflineAttempt,
  siteId: string,
): Promise<AddonModQuizEssays> {
  return findEssays(await readAnswers(id, siteId), cmid ?? 0, siteId);
}
