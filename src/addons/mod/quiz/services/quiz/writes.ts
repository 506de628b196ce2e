import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { updateStored } from '@/core/classes/site/invalidate';
import type { CoreWaitingRow } from '@/core/classes/waiting-row';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreOutbox, type CoreOutboxWait } from '@/core/services/sites/outbox';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { invalidResponseError } from '@/core/services/ws/answers';
import type { CoreStatusWithWarningsWSResponse, CoreWSExternalWarning } from '@/core/services/ws/types';
import { CoreLogger } from '@/core/singletons/logger';
import { ADDON_MOD_QUIZ_COMPONENT, type AddonModQuizAttemptStates } from '../../constants';
import type {
  AddonModQuizAnswers,
  AddonModQuizAttemptWSData,
  AddonModQuizGetUserAttemptsWSResponse,
  AddonModQuizPreflightData,
  AddonModQuizProcessAttemptWSResponse,
  AddonModQuizQuizWSData,
  AddonModQuizStartAttemptWSResponse,
} from '../../types';
import { AddonModQuizOffline } from '../quiz-offline';
import { getSent, toSentRow, toSequenceChecks } from '../quiz-sync/sent-answers';
import { getUserAttemptsCacheKey } from './cache-keys';
import { AddonModQuizInvalidation } from './invalidation';
import { AddonModQuizReads, toPairs } from './reads';
import { isAttemptFinished } from './states';

/** Answers on their way to an attempt that goes on on the site. */
export interface AddonModQuizLeavingAnswers {
  quiz: AddonModQuizQuizWSData;
  attempt: AddonModQuizAttemptWSData;
  preflightData: AddonModQuizPreflightData;
  /** As they wait on the device. */
  answers: Promise<AddonModQuizAnswers>;
  /**
   * The questions that were answered here; by default all. Only these wait, as the others may be answered on another
   * device before.
   */
  typed?: number[];
  /** Whether the attempt is submitted with them. */
  finish?: boolean;
  siteId: string;
}

/** Starts attempts, and brings answers to the site or, offline, to the device. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizWrites {
  private readonly reads = inject(AddonModQuizReads);
  private readonly invalidation = inject(AddonModQuizInvalidation);
  private readonly logger = CoreLogger.getInstance('AddonModQuizProvider');
  /** What the site has taken last, by attempt. Its page stays open, as it was before, if the next one can't be read. */
  private readonly taken: Record<number, AddonModQuizAnswers | undefined> = {};

  async startAttempt(
    quizId: number,
    preflightData: AddonModQuizPreflightData,
    forceNew = false,
    siteId?: string,
  ): Promise<AddonModQuizAttemptWSData> {
    const { attempt } = await write<AddonModQuizStartAttemptWSResponse>(
      'mod_quiz_start_attempt',
      { quizid: quizId, preflightdata: toPairs(preflightData), forcenew: forceNew },
      'attempt',
      siteId,
    );
    await changeAttempts(quizId, (attempts) => [...attempts.filter(({ id }) => id !== attempt.id), attempt], siteId);
    return attempt;
  }

  async saveAttemptOnline(
    attemptId: number,
    answers: AddonModQuizAnswers,
    preflightData: AddonModQuizPreflightData,
    siteId?: string,
  ): Promise<void> {
    const { status } = await write<CoreStatusWithWarningsWSResponse>(
      'mod_quiz_save_attempt',
      { attemptid: attemptId, data: toPairs(answers), preflightdata: toPairs(preflightData) },
      'status',
      siteId,
    );
    if (!status) throw new CoreError('Cannot save data.');
  }

  /** Answers the new state of the attempt. */
  async processAttemptOnline(
    attemptId: number,
    answers: AddonModQuizAnswers,
    preflightData: AddonModQuizPreflightData,
    finish = false,
    timeUp = false,
    siteId?: string,
  ): Promise<AddonModQuizAttemptStates> {
    const { state } = await write<AddonModQuizProcessAttemptWSResponse>(
      'mod_quiz_process_attempt',
      {
        attemptid: attemptId,
        data: toPairs(answers),
        finishattempt: finish,
        timeup: timeUp,
        preflightdata: toPairs(preflightData),
      },
      'state',
      siteId,
    );
    this.taken[attemptId] = answers;
    return state;
  }

  /** Keeps the answers of a page without moving on, as while somebody is still writing. */
  async saveAttempt(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    answers: AddonModQuizAnswers,
    preflightData: AddonModQuizPreflightData,
    offline?: boolean,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    try {
      if (offline) await this.processAttemptOffline(quiz, attempt, answers, preflightData, false, siteId);
      else
        await this.keepWhile({ quiz, attempt, preflightData, answers: Promise.resolve(answers), siteId }, () =>
          this.saveAttemptOnline(attempt.id, answers, preflightData, siteId),
        );
    } catch (error) {
      this.logger.error('Error saving attempt data.', error);
      throw error;
    }
  }

  /** Hands over the answers of a page, and with `finish` the whole attempt. */
  async processAttempt(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    answers: AddonModQuizAnswers,
    preflightData: AddonModQuizPreflightData,
    finish?: boolean,
    timeUp?: boolean,
    offline?: boolean,
    siteId?: string,
  ): Promise<void> {
    if (offline) return this.processAttemptOffline(quiz, attempt, answers, preflightData, finish, siteId);
    const invalidate = () =>
      CoreUtils.ignoreErrors(this.invalidation.invalidateAllQuizData(quiz.id, quiz.course, attempt.id, siteId));
    // if the site's answer gets lost, the attempt may be over all the same
    if (finish) await invalidate();
    const state = await this.processAttemptOnline(attempt.id, answers, preflightData, finish, timeUp, siteId);
    if (state === attempt.state) return;
    await invalidate();
    const timefinish = isAttemptFinished(state) ? CoreSiteClock.timestamp(await CoreSites.getSite(siteId)) : 0;
    await changeAttempts(
      quiz.id,
      (attempts) => attempts.map((one) => (one.id === attempt.id ? { ...one, state, timefinish } : one)),
      siteId,
    );
  }

  /**
   * Keeps answers on the device while they are being sent, and until the site has them. If the app ends or the user
   * leaves before, the next sync finds out what the site has of them.
   */
  async keepWhile(leaving: AddonModQuizLeavingAnswers, send: () => Promise<void>): Promise<void> {
    const { attempt, answers, finish, siteId } = leaving;
    const since = CoreTimeUtils.timestamp();
    /** To be called when these answers have arrived, or before they wait: then nobody needs those that waited before. */
    const forgetOlder = async (): Promise<void> =>
      AddonModQuizOffline.removeOlderAnswers(attempt.id, await answers, since, siteId);
    const sendOrWait = async (wait: CoreOutboxWait): Promise<void> => {
      try {
        await send();
      } catch (error) {
        // the user is told that the attempt is not submitted, and decides about that again
        if (!finish && !CoreUtils.isWebServiceError(error)) await CoreUtils.ignoreErrors(wait(forgetOlder));
        throw error;
      }
    };
    // a save in the background can fail after the user has saved the page himself, and must not come back then
    const replacesOlder = true;
    await CoreOutbox.keepWhile(siteId, () => this.toWaitingRows(leaving), sendOrWait, replacesOlder);
    await CoreUtils.ignoreErrors(forgetOlder());
  }

  /**
   * Keeps on the device what somebody is typing. If the app ends before he has saved it, the next sync finds out what the
   * site lacks of it.
   *
   * @param isOver Resolves when nobody needs it any more.
   * @param forgetOlder Is called when it has taken the place of what was typed before.
   */
  async keepTyped(typed: AddonModQuizLeavingAnswers, isOver: Promise<void>, forgetOlder: () => void): Promise<void> {
    await CoreOutbox.keepWhile(
      typed.siteId,
      () => this.toWaitingRows(typed),
      async (_, isKept) => {
        void CoreUtils.ignoreErrors(isKept.then(forgetOlder));
        await isOver;
        forgetOlder(); // if this could not be kept
      },
    );
  }

  /** Tells that somebody looks at a page. With `offline`, also the device remembers it. */
  async logViewAttempt(
    attemptId: number,
    page = 0,
    preflightData: AddonModQuizPreflightData = {},
    offline?: boolean,
    siteId?: string,
  ): Promise<void> {
    const params = { attemptid: attemptId, page, preflightdata: toPairs(preflightData) };
    await CoreUtils.allPromises([
      CoreSites.getSite(siteId).then((site) => site.write('mod_quiz_view_attempt', params)),
      offline && AddonModQuizOffline.setAttemptCurrentPage(attemptId, page, siteId),
    ]);
  }

  logViewQuiz(quizId: number, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log('mod_quiz_view_quiz', { quizid: quizId }, ADDON_MOD_QUIZ_COMPONENT, quizId, siteId);
  }

  logViewAttemptSummary(
    attemptId: number,
    preflightData: AddonModQuizPreflightData,
    quizId: number,
    siteId?: string,
  ): Promise<void> {
    const params = { attemptid: attemptId, preflightdata: toPairs(preflightData) };
    return CoreCourseLogHelper.log('mod_quiz_view_attempt_summary', params, ADDON_MOD_QUIZ_COMPONENT, quizId, siteId);
  }

  logViewAttemptReview(attemptId: number, quizId: number, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log(
      'mod_quiz_view_attempt_review',
      { attemptid: attemptId },
      ADDON_MOD_QUIZ_COMPONENT,
      quizId,
      siteId,
    );
  }

  /** Stores the answers on the device, with the states that their questions reach by them. */
  async processAttemptOffline(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    answers: AddonModQuizAnswers,
    preflightData: AddonModQuizPreflightData,
    finish = false,
    siteId?: string,
  ): Promise<void> {
    const questions = await this.reads.getAttemptSummary(attempt.id, preflightData, {
      cmId: quiz.coursemodule,
      loadLocal: true,
      readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      siteId,
    });
    await AddonModQuizOffline.processAttempt(
      quiz,
      attempt,
      CoreUtils.arrayToObject(questions, 'slot'),
      answers,
      finish,
      siteId,
    );
  }

  /** The answers, and what the next sync needs to know of the way on which they were. */
  private async toWaitingRows({
    quiz,
    attempt,
    preflightData,
    answers,
    typed,
    finish = false,
    siteId,
  }: AddonModQuizLeavingAnswers): Promise<CoreWaitingRow[]> {
    const given = await answers;
    const waiting = Object.entries(given).filter(
      ([name]) => !typed || typed.includes(CoreQuestion.getQuestionSlotFromName(name)),
    );
    const sent = await getSent(attempt.id, siteId);
    const questions =
      finish &&
      (await this.reads.getAttemptSummary(attempt.id, preflightData, {
        cmId: quiz.coursemodule,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
        siteId,
      }));
    return [
      ...(await AddonModQuizOffline.toRows(quiz, attempt, Object.fromEntries(waiting), finish, siteId)),
      toSentRow(await CoreSites.getSite(siteId), attempt.id, {
        versions: [...sent.versions, this.taken[attempt.id] ?? {}, given],
        end: questions ? toSequenceChecks(questions) : undefined,
        isOnline: true,
      }),
    ];
  }
}

/** Changes the stored list of the user's attempts, as the site has begun one or ended it. */
async function changeAttempts(
  quizId: number,
  change: (attempts: AddonModQuizAttemptWSData[]) => AddonModQuizAttemptWSData[],
  siteId?: string,
): Promise<void> {
  const userId = (await CoreSites.getSite(siteId)).getUserId();
  await updateStored<AddonModQuizGetUserAttemptsWSResponse>(
    getUserAttemptsCacheKey(quizId, userId),
    ({ attempts, ...answer }) => ({ ...answer, attempts: change(attempts) }),
    siteId,
  );
}

/**
 * Calls a function that changes something. If its answer has a warning, the site has not made the change, whatever else
 * the answer says.
 */
async function write<T extends { warnings?: CoreWSExternalWarning[] }>(
  ws: string,
  params: object,
  member: keyof T & string,
  siteId?: string,
): Promise<T> {
  const site = await CoreSites.getSite(siteId);
  const answer = await site.write<T>(ws, params);
  // checked first, as an answer with warnings may contain nothing else
  if (answer.warnings?.length) throw new CoreWSError(answer.warnings[0]);
  if (!(member in answer)) throw invalidResponseError(ws, site.getURL());
  return answer;
}
