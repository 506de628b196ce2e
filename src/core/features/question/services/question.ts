import { Injectable } from '@angular/core';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreFile } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { QUESTION_STATES, UNKNOWN_STATE } from '../constants';
import type {
  CoreQuestionAnswerMap,
  CoreQuestionAnswerRow,
  CoreQuestionRecord,
  CoreQuestionSettings,
  CoreQuestionStateInfo,
  CoreQuestionStateRow,
} from '../types';
import { QUESTION_ANSWERS_TABLE, QUESTION_TABLE } from './database';

const OFFLINE_FOLDER = 'offlinequestion/';

/** What the names of all fields of a question begin with: the use of the questions, and the slot. */
const PREFIX = /q\d+:(\d+)_/;

/** Keeps answers to questions, and the states that the questions reach with them, until the site has them. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionProvider {
  static readonly COMPONENT = 'qzQuestion';

  // Answers on the device.

  /**
   * @param answers By their full names.
   * @param timemodified In seconds.
   */
  async toAnswerRows(
    component: string,
    componentId: number,
    attemptId: number,
    userId: number,
    answers: CoreQuestionAnswerMap,
    timemodified = CoreTimeUtils.timestamp(),
    siteId?: string,
  ): Promise<CoreWaitingRow[]> {
    const site = await CoreSites.getSite(siteId);
    return Object.entries(answers).map(([name, value]) =>
      toWaitingRow<CoreQuestionAnswerRow>(site, QUESTION_ANSWERS_TABLE, {
        component,
        componentid: componentId,
        attemptid: attemptId,
        userid: userId,
        questionslot: this.getQuestionSlotFromName(name),
        name,
        value: String(value ?? ''),
        timemodified,
      }),
    );
  }

  async saveAnswers(...answers: Parameters<CoreQuestionProvider['toAnswerRows']>): Promise<void> {
    await storeRows(await this.toAnswerRows(...answers));
  }

  /** Rejects when there is none. */
  async getAnswer(component: string, attemptId: number, name: string, siteId?: string): Promise<CoreQuestionAnswerRow> {
    return (await this.getDb(siteId)).getRecord(QUESTION_ANSWERS_TABLE, { component, attemptid: attemptId, name });
  }

  async getAttemptAnswers(component: string, attemptId: number, siteId?: string): Promise<CoreQuestionAnswerRow[]> {
    return (await this.getDb(siteId)).getRecords(QUESTION_ANSWERS_TABLE, { component, attemptid: attemptId });
  }

  /** @param basicOnly Whether to leave out what is not an answer in itself, such as the certainty. */
  async getQuestionAnswers(
    component: string,
    attemptId: number,
    slot: number,
    basicOnly = false,
    siteId?: string,
  ): Promise<CoreQuestionAnswerRow[]> {
    const db = await this.getDb(siteId);
    const rows = await db.getRecords<CoreQuestionAnswerRow>(QUESTION_ANSWERS_TABLE, {
      component,
      attemptid: attemptId,
      questionslot: slot,
    });
    return basicOnly ? this.getBasicAnswersFromArray(rows) : rows;
  }

  async removeAnswer(component: string, attemptId: number, name: string, siteId?: string): Promise<void> {
    await (await this.getDb(siteId)).deleteRecords(QUESTION_ANSWERS_TABLE, { component, attemptid: attemptId, name });
  }

  async removeAttemptAnswers(component: string, attemptId: number, siteId?: string): Promise<void> {
    await (await this.getDb(siteId)).deleteRecords(QUESTION_ANSWERS_TABLE, { component, attemptid: attemptId });
  }

  async removeQuestionAnswers(component: string, attemptId: number, slot: number, siteId?: string): Promise<void> {
    const db = await this.getDb(siteId);
    await db.deleteRecords(QUESTION_ANSWERS_TABLE, { component, attemptid: attemptId, questionslot: slot });
  }

  // States on the device.

  /** @param _userId Whose answer it is; nothing depends on it. */
  async saveQuestion(
    component: string,
    componentId: number,
    attemptId: number,
    _userId: number,
    { slot }: CoreQuestionRecord,
    state: string,
    siteId?: string,
  ): Promise<void> {
    const db = await this.getDb(siteId);
    await db.insertRecord<CoreQuestionStateRow>(QUESTION_TABLE, {
      component,
      componentid: componentId,
      attemptid: attemptId,
      slot,
      state,
    });
  }

  async getAttemptQuestions(component: string, attemptId: number, siteId?: string): Promise<CoreQuestionStateRow[]> {
    return (await this.getDb(siteId)).getRecords(QUESTION_TABLE, { component, attemptid: attemptId });
  }

  /** Rejects when there is none. */
  async getQuestion(
    component: string,
    attemptId: number,
    slot: number,
    siteId?: string,
  ): Promise<CoreQuestionStateRow> {
    return (await this.getDb(siteId)).getRecord(QUESTION_TABLE, { component, attemptid: attemptId, slot });
  }

  async removeAttemptQuestions(component: string, attemptId: number, siteId?: string): Promise<void> {
    await (await this.getDb(siteId)).deleteRecords(QUESTION_TABLE, { component, attemptid: attemptId });
  }

  async removeQuestion(component: string, attemptId: number, slot: number, siteId?: string): Promise<void> {
    await (await this.getDb(siteId)).deleteRecords(QUESTION_TABLE, { component, attemptid: attemptId, slot });
  }

  // Names and values of answers.

  /** -1 when the name belongs to no question. */
  getQuestionSlotFromName(name?: string): number {
    const slot = PREFIX.exec(name ?? '')?.[1];
    return slot ? Number(slot) : -1;
  }

  removeQuestionPrefix(name?: string): string {
    return (name ?? '').replace(PREFIX, '');
  }

  /** Whether a field only goes with an answer, such as the certainty or the sequence check. */
  isExtraAnswer(name: string): boolean {
    return /^[-:]/.test(this.removeQuestionPrefix(name));
  }

  getBasicAnswers(answers: CoreQuestionAnswerMap): CoreQuestionAnswerMap {
    return Object.fromEntries(Object.entries(answers).filter(([name]) => !this.isExtraAnswer(name)));
  }

  getBasicAnswersFromArray(answers: CoreQuestionAnswerRow[]): CoreQuestionAnswerRow[] {
    return answers.filter(({ name }) => !this.isExtraAnswer(name));
  }

  convertAnswersArrayToObject(answers: CoreQuestionAnswerRow[], removePrefix = false): CoreQuestionAnswerMap {
    return Object.fromEntries(
      answers.map(({ name, value }) => [removePrefix ? this.removeQuestionPrefix(name) : name, value ?? '']),
    );
  }

  /** Whether all basic answers are the same. A missing one is the same as an empty one. */
  compareAllAnswers(previous: CoreQuestionAnswerMap, current: CoreQuestionAnswerMap): boolean {
    return Object.keys({ ...previous, ...current }).every(
      (name) => this.isExtraAnswer(name) || CoreUtils.sameAtKeyMissingIsBlank(previous, current, name),
    );
  }

  // Questions.

  /** Nothing when there is no such state. */
  getState(name?: string | null): CoreQuestionStateInfo | undefined {
    return name ? QUESTION_STATES.get(name) : UNKNOWN_STATE;
  }

  /**
   * What tells the files of one question from those of the others of an activity. Teachers choose the numbers, and may
   * give one twice.
   */
  getQuestionComponentId({ questionnumber, slot }: CoreQuestionRecord, componentId: string | number): string {
    return `${componentId}_${questionnumber}_${slot}`;
  }

  /**
   * Where files wait until they can be sent.
   *
   * @param componentId What `getQuestionComponentId` has answered.
   */
  getQuestionFolder(
    type: string,
    component: string,
    componentId: string | number,
    siteId = CoreSites.getCurrentSiteId(),
  ): string {
    // the number of a question is free text: it must not lead elsewhere
    const name = String(componentId).replaceAll(/[/\\]/g, '_');
    return CorePath.concatenatePaths(CoreFile.getSiteFolder(siteId), `${OFFLINE_FOLDER}${type}/${component}/${name}`);
  }

  /** Completes questions as the site has sent them, in place. */
  parseQuestions<T extends CoreQuestionRecord>(questions: T[]): T[] {
    for (const question of questions) {
      if (question.questionnumber === undefined && typeof question.number === 'number')
        question.questionnumber = String(question.number);
      if (question.settings)
        question.parsedSettings = CoreTextUtils.parseJSON<CoreQuestionSettings | null>(question.settings, null);
    }
    return questions;
  }

  private getDb(siteId?: string): Promise<SQLiteDB> {
    return CoreSites.getSiteDb(siteId);
  }
}

export const CoreQuestion = makeSingletonProxy(CoreQuestionProvider);
