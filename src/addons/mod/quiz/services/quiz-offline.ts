import { Injectable } from '@angular/core';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionBehaviourDelegate } from '@/core/features/question/services/behaviour-delegate';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import type { CoreQuestionAnswerMap, CoreQuestionAnswerRow, CoreQuestionRecord } from '@/core/features/question/types';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { ADDON_MOD_QUIZ_COMPONENT } from '../constants';
import type { AddonModQuizAnswers, AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../types';
import { ADDON_MOD_QUIZ_ATTEMPTS_TABLE, type AddonModQuizOfflineAttempt } from './database';
import { forgetSent, isSame } from './quiz-sync/sent-answers';

/**
 * Name of the value that tells which files belong to an answer. It only comes when a whole page is saved, so a save in
 * the background must not remove it.
 */
const ATTACHMENTS = 'attachments_offline';

/** The answers to one question, by the names of its fields without what all of them begin with. */
export interface AddonModQuizQuestionAnswers {
  answers: CoreQuestionAnswerMap;
  prefix: string;
}

/**
 * Keeps attempts on the device until the site has them: which they are, the answers, and the states of their questions.
 */
@Injectable({ providedIn: 'root' })
export class AddonModQuizOfflineProvider {
  private readonly logger = CoreLogger.getInstance('AddonModQuizOfflineProvider');

  async getAllAttempts(siteId?: string): Promise<AddonModQuizOfflineAttempt[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(ADDON_MOD_QUIZ_ATTEMPTS_TABLE);
  }

  /** Rejects when there is none. */
  async getAttemptById(attemptId: number, siteId?: string): Promise<AddonModQuizOfflineAttempt> {
    return (await CoreSites.getSiteDb(siteId)).getRecord(ADDON_MOD_QUIZ_ATTEMPTS_TABLE, { id: attemptId });
  }

  async getQuizAttempts(quizId: number, siteId?: string, userId?: number): Promise<AddonModQuizOfflineAttempt[]> {
    const site = await CoreSites.getSite(siteId);
    return site
      .getDb()
      .getRecords(ADDON_MOD_QUIZ_ATTEMPTS_TABLE, { quizid: quizId, userid: userId || site.getUserId() });
  }

  getAttemptAnswers(attemptId: number, siteId?: string): Promise<CoreQuestionAnswerRow[]> {
    return CoreQuestion.getAttemptAnswers(ADDON_MOD_QUIZ_COMPONENT, attemptId, siteId);
  }

  async setAttemptCurrentPage(attemptId: number, page: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.updateRecords(ADDON_MOD_QUIZ_ATTEMPTS_TABLE, { currentpage: page }, { id: attemptId });
  }

  /** Gives questions the states that they have reached on this device. */
  async loadQuestionsLocalStates(
    attemptId: number,
    questions: CoreQuestionRecord[],
    siteId?: string,
  ): Promise<CoreQuestionRecord[]> {
    const stored = await CoreQuestion.getAttemptQuestions(ADDON_MOD_QUIZ_COMPONENT, attemptId, siteId).catch(() => []);
    for (const question of questions) {
      const name = stored.find(({ slot }) => slot === question.slot)?.state;
      const state = name ? CoreQuestion.getState(name) : undefined;
      if (state)
        Object.assign(question, { state: state.name, status: Translate.instant(`core.question.${state.status}`) });
    }
    return questions;
  }

  /** @param questions By slot, with the states that they have now. */
  async processAttempt(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    questions: Record<number, CoreQuestionRecord>,
    answers: AddonModQuizAnswers,
    finish = false,
    siteId?: string,
  ): Promise<void> {
    const row = await this.toAttemptRow(quiz, attempt, finish, siteId);
    await storeRows([row]);
    await this.saveAnswers(quiz, attempt, questions, answers, row.record.timemodified, row.siteId);
  }

  /** The rows with which answers wait, without states of their questions. */
  async toRows(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    answers: AddonModQuizAnswers,
    finish: boolean,
    siteId: string,
  ): Promise<CoreWaitingRow[]> {
    const row = await this.toAttemptRow(quiz, attempt, finish, siteId);
    const { userid, timemodified } = row.record;
    const answerRows = await CoreQuestion.toAnswerRows(
      ADDON_MOD_QUIZ_COMPONENT,
      quiz.id,
      attempt.id,
      userid,
      answers,
      timemodified,
      siteId,
    );
    return [row, ...answerRows];
  }

  private async toAttemptRow(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    finish: boolean,
    siteId?: string,
  ): Promise<CoreWaitingRow<AddonModQuizOfflineAttempt>> {
    const site = await CoreSites.getSite(siteId);
    const now = CoreTimeUtils.timestamp();
    const stored = await this.getAttemptById(attempt.id, site.getId()).catch((): AddonModQuizOfflineAttempt => ({
      id: attempt.id,
      attempt: attempt.attempt ?? 0,
      courseid: quiz.course,
      userid: attempt.userid || site.getUserId(),
      quizid: quiz.id,
      currentpage: attempt.currentpage ?? 0,
      timecreated: now,
      timemodified: now,
      finished: 0,
    }));

    const record = { ...stored, cmid: quiz.coursemodule, timemodified: now, finished: finish ? 1 : 0 };
    return toWaitingRow(site, ADDON_MOD_QUIZ_ATTEMPTS_TABLE, record);
  }

  /** @param timeModified In seconds. */
  async saveAnswers(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    questions: Record<number, CoreQuestionRecord>,
    answers: AddonModQuizAnswers,
    timeModified = CoreTimeUtils.timestamp(),
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const id = site.getId();
    const userId = attempt.userid || site.getUserId();
    const answered = Object.entries(this.classifyAnswersInQuestions(answers)).flatMap(([slot, { answers: given }]) =>
      slot in questions ? [{ ...questions[Number(slot)], answers: given }] : [],
    );

    await Promise.all([
      CoreQuestionDelegate.whenHandlersUpdated(),
      CoreQuestionBehaviourDelegate.whenHandlersUpdated(),
    ]);
    // found out before anything is stored, as the new state also depends on the old answers
    const changed = (
      await Promise.all(
        answered.map(async (question) => {
          const state = await CoreQuestionBehaviourDelegate.determineNewState(
            quiz.preferredbehaviour ?? '',
            ADDON_MOD_QUIZ_COMPONENT,
            attempt.id,
            question,
            quiz.coursemodule,
            id,
          );
          return state && state.name !== question.state ? [{ question, state: state.name }] : [];
        }),
      )
    ).flat();

    // The old answer is deleted only after the new one is stored. So there is an answer whenever the app is ended.
    const old = await this.getAttemptAnswers(attempt.id, id);
    const given = keepSequenceChecks(CoreQuestion.convertAnswersArrayToObject(old), answers);
    await CoreQuestion.saveAnswers(ADDON_MOD_QUIZ_COMPONENT, quiz.id, attempt.id, userId, given, timeModified, id);
    const slots = new Set(answered.map(({ slot }) => slot));
    const outdated = old.filter(
      ({ name, questionslot }) =>
        slots.has(questionslot) && !(name in answers) && CoreQuestion.removeQuestionPrefix(name) !== ATTACHMENTS,
    );
    await Promise.all(
      outdated.map(({ name }) => CoreQuestion.removeAnswer(ADDON_MOD_QUIZ_COMPONENT, attempt.id, name, id)),
    );

    await Promise.all(
      changed.map(async ({ question, state }) => {
        try {
          await CoreQuestion.saveQuestion(ADDON_MOD_QUIZ_COMPONENT, quiz.id, attempt.id, userId, question, state, id);
        } catch (error) {
          // the state is only a mark in the list of questions, and the answer is stored
          this.logger.error('Error saving question state', error);
        }
      }),
    );
  }

  async removeAttemptAndAnswers(attemptId: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await Promise.all([
      CoreQuestion.removeAttemptAnswers(ADDON_MOD_QUIZ_COMPONENT, attemptId, siteId),
      CoreQuestion.removeAttemptQuestions(ADDON_MOD_QUIZ_COMPONENT, attemptId, siteId),
      db.deleteRecords(ADDON_MOD_QUIZ_ATTEMPTS_TABLE, { id: attemptId }),
    ]);
  }

  async removeQuestionAndAnswers(attemptId: number, slot: number, siteId?: string): Promise<void> {
    await Promise.all([
      CoreQuestion.removeQuestion(ADDON_MOD_QUIZ_COMPONENT, attemptId, slot, siteId),
      CoreQuestion.removeQuestionAnswers(ADDON_MOD_QUIZ_COMPONENT, attemptId, slot, siteId),
    ]);
  }

  /**
   * Deletes what waits for the site of questions that were answered again since.
   *
   * @param answers The newer answers.
   * @param since When they were given, in seconds.
   */
  async removeOlderAnswers(
    attemptId: number,
    answers: AddonModQuizAnswers,
    since: number,
    siteId: string,
  ): Promise<void> {
    const waiting = await this.getAttemptById(attemptId, siteId).catch(() => undefined);
    if (!waiting || waiting.timemodified > since) return;
    // a save in the background says nothing of files: those that have not arrived go on waiting, with the newer text
    const withFiles = (await this.getAttemptAnswers(attemptId, siteId))
      .filter(({ name }) => CoreQuestion.removeQuestionPrefix(name) === ATTACHMENTS && !(name in answers))
      .map(({ questionslot }) => questionslot);
    const newer = Object.entries(answers).filter(([name]) =>
      withFiles.includes(CoreQuestion.getQuestionSlotFromName(name)),
    );
    await CoreQuestion.saveAnswers(
      ADDON_MOD_QUIZ_COMPONENT,
      waiting.quizid,
      attemptId,
      waiting.userid,
      Object.fromEntries(newer),
      since,
      siteId,
    );
    const slots = Object.keys(this.classifyAnswersInQuestions(answers)).map(Number);
    await Promise.all(
      slots
        .filter((slot) => !withFiles.includes(slot))
        .map((slot) => this.removeQuestionAndAnswers(attemptId, slot, siteId)),
    );
    if ((await this.getAttemptAnswers(attemptId, siteId)).length) return;
    await this.removeAttemptAndAnswers(attemptId, siteId);
    await forgetSent(attemptId, siteId);
  }

  /** Sorts answers by the slots of their questions; -1 for what belongs to none. */
  classifyAnswersInQuestions(answers: AddonModQuizAnswers): Record<number, AddonModQuizQuestionAnswers> {
    const questions: Record<number, AddonModQuizQuestionAnswers> = {};
    for (const [name, value] of Object.entries(answers)) {
      const field = CoreQuestion.removeQuestionPrefix(name);
      const prefix = name.slice(0, name.length - field.length);
      (questions[CoreQuestion.getQuestionSlotFromName(name)] ??= { answers: {}, prefix }).answers[field] = value;
    }
    return questions;
  }

  /** The reverse of `classifyAnswersInQuestions`. */
  extractAnswersFromQuestions(questions: Record<number, AddonModQuizQuestionAnswers>): AddonModQuizAnswers {
    return Object.fromEntries(
      Object.values(questions).flatMap(({ answers, prefix }) =>
        Object.entries(answers).map(([field, value]) => [prefix + field, value]),
      ),
    );
  }
}

/**
 * Who goes past an answer that waits has not given it again. So it keeps its sequence check: the page may have come after
 * a newer answer from another device.
 */
function keepSequenceChecks(old: AddonModQuizAnswers, answers: AddonModQuizAnswers): AddonModQuizAnswers {
  const slotOf = (name: string): number => CoreQuestion.getQuestionSlotFromName(name);
  const names = Object.keys({ ...old, ...answers });
  const isUnchanged = (slot: number): boolean =>
    names.every((name) => slotOf(name) !== slot || isSame(name, old, answers));
  const checks = Object.keys(answers).filter(
    (name) => name in old && name.endsWith('_:sequencecheck') && isUnchanged(slotOf(name)),
  );
  return { ...answers, ...Object.fromEntries(checks.map((name) => [name, old[name]])) };
}

export const AddonModQuizOffline = makeSingletonProxy(AddonModQuizOfflineProvider);
