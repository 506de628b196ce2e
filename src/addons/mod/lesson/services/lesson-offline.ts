import { Injectable } from '@angular/core';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModLessonPageTypes } from '../constants';
import type { AddonModLessonFormData, AddonModLessonPageAttempt, AddonModLessonPageWSData } from '../types';
import {
  ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
  ADDON_MOD_LESSON_RETAKES_TABLE,
  type AddonModLessonPageAttemptRecord,
  type AddonModLessonRetakeRecord,
} from './database';

/** Keeps what people do in lessons without the site. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonOfflineProvider {
  /**
   * The rows of an answer, or of a press on a button.
   *
   * @param sentAt When it was sent without an answer of the site, if so.
   */
  async toPageRows(
    lessonId: number,
    courseId: number,
    retake: number,
    page: AddonModLessonPageWSData,
    data: AddonModLessonFormData | undefined,
    newPageId: number,
    answerId?: number,
    correct?: boolean,
    userResponse?: unknown,
    siteId?: string,
    sentAt?: number,
  ): Promise<CoreWaitingRow[]> {
    const site = await CoreSites.getSite(siteId);
    const stored = await site
      .getDb()
      .getRecords<AddonModLessonPageAttemptRecord>(ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE, {
        lessonid: lessonId,
      });
    const record: AddonModLessonPageAttemptRecord = {
      lessonid: lessonId,
      retake,
      pageid: page.id,
      // who taps quickly does several things in one second, and they are sent in their order
      timemodified: Math.max(CoreSiteClock.timestamp(site), ...stored.map(({ timemodified }) => timemodified + 1)),
      courseid: courseId,
      data: toJson(data),
      type: page.type,
      newpageid: newPageId,
      correct: correct ? 1 : 0,
      answerid: answerId || null,
      useranswer: toJson(userResponse),
      sentat: sentAt ?? null,
    };
    const row = toWaitingRow(site, ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE, record);
    if (page.type !== AddonModLessonPageTypes.QUESTION) return [row];
    return [row, await this.toRetakeRow(lessonId, courseId, retake, { lastquestionpage: page.id }, siteId)];
  }

  async processPage(...page: Parameters<AddonModLessonOfflineProvider['toPageRows']>): Promise<void> {
    await storeRows(await this.toPageRows(...page));
  }

  async setLastQuestionPageAttempted(
    lessonId: number,
    courseId: number,
    retake: number,
    lastPage: number,
    siteId?: string,
  ): Promise<void> {
    await this.changeRetake(lessonId, courseId, retake, { lastquestionpage: lastPage }, siteId);
  }

  /** @param sentAt When the end was sent without an answer of the site, if so. */
  async finishRetake(
    lessonId: number,
    courseId: number,
    retake: number,
    finished = false,
    outOfTime = false,
    siteId?: string,
    sentAt?: number,
  ): Promise<void> {
    const before = await this.getRetakeWithFallback(lessonId, courseId, retake, siteId);
    // if the time was over when the retake ended, that stays so when the user ends it once more
    const wasOutOfTime = !!before.finished && !!before.outoftime;
    await this.changeRetake(
      lessonId,
      courseId,
      retake,
      {
        finished: finished ? 1 : 0,
        outoftime: outOfTime || wasOutOfTime ? 1 : 0,
        ...(sentAt && { sentat: sentAt }),
      },
      siteId,
    );
  }

  /** Rejects when there is none. */
  async getRetake(lessonId: number, siteId?: string): Promise<AddonModLessonRetakeRecord> {
    return (await CoreSites.getSiteDb(siteId)).getRecord(ADDON_MOD_LESSON_RETAKES_TABLE, { lessonid: lessonId });
  }

  /** The stored retake with that number. If there is none, this answers a new record, which is not stored yet. */
  async getRetakeWithFallback(
    lessonId: number,
    courseId: number,
    retake: number,
    siteId?: string,
  ): Promise<AddonModLessonRetakeRecord> {
    const stored = await this.getRetake(lessonId, siteId).catch(() => undefined);
    return stored?.retake === retake ? stored : { lessonid: lessonId, retake, courseid: courseId, finished: 0 };
  }

  async hasFinishedRetake(lessonId: number, siteId?: string): Promise<boolean> {
    const retake = await this.getRetake(lessonId, siteId).catch(() => undefined);
    return !!retake?.finished;
  }

  async hasOfflineData(lessonId: number, siteId?: string): Promise<boolean> {
    const [retake, attempts] = await Promise.all([
      this.getRetake(lessonId, siteId).catch(() => undefined),
      this.getLessonAttempts(lessonId, siteId).catch(() => []),
    ]);
    return !!retake || attempts.length > 0;
  }

  async hasRetakeAttempts(lessonId: number, retake: number, siteId?: string): Promise<boolean> {
    const attempts = await this.getRetakeAttempts(lessonId, retake, siteId).catch(() => []);
    return attempts.length > 0;
  }

  getLessonAttempts(lessonId: number, siteId?: string): Promise<AddonModLessonPageAttempt[]> {
    return this.getAttempts({ lessonid: lessonId }, siteId);
  }

  getRetakeAttempts(lessonId: number, retake: number, siteId?: string): Promise<AddonModLessonPageAttempt[]> {
    return this.getAttempts({ lessonid: lessonId, retake }, siteId);
  }

  getRetakeAttemptsForPage(
    lessonId: number,
    retake: number,
    pageId: number,
    siteId?: string,
  ): Promise<AddonModLessonPageAttempt[]> {
    return this.getAttempts({ lessonid: lessonId, retake, pageid: pageId }, siteId);
  }

  /** @param type See `AddonModLessonPageTypes`. */
  getRetakeAttemptsForType(
    lessonId: number,
    retake: number,
    type: number,
    siteId?: string,
  ): Promise<AddonModLessonPageAttempt[]> {
    return this.getAttempts({ lessonid: lessonId, retake, type }, siteId);
  }

  /** The answers to questions; with `correct` only the correct ones. */
  async getQuestionsAttempts(
    lessonId: number,
    retake: number,
    correct?: boolean,
    pageId?: number,
    siteId?: string,
  ): Promise<AddonModLessonPageAttempt[]> {
    const attempts = await (pageId
      ? this.getRetakeAttemptsForPage(lessonId, retake, pageId, siteId)
      : this.getRetakeAttemptsForType(lessonId, retake, AddonModLessonPageTypes.QUESTION, siteId));
    return correct ? attempts.filter((attempt) => attempt.correct) : attempts;
  }

  /** The last answer that the user has given; nothing when there is none. */
  async getLastQuestionPageAttempt(
    lessonId: number,
    retake: number,
    siteId?: string,
  ): Promise<AddonModLessonPageAttempt | undefined> {
    try {
      const { lastquestionpage } = await this.getRetakeWithFallback(lessonId, 0, retake, siteId);
      if (!lastquestionpage) return undefined;
      const attempts = await this.getRetakeAttemptsForPage(lessonId, retake, lastquestionpage, siteId);
      return attempts.reduce<AddonModLessonPageAttempt | undefined>(
        (latest, attempt) => (attempt.timemodified >= (latest?.timemodified ?? 0) ? attempt : latest),
        undefined,
      );
    } catch {
      // without it, the user only goes on from another page
      return undefined;
    }
  }

  getAllAttempts(siteId?: string): Promise<AddonModLessonPageAttempt[]> {
    return this.getAttempts(undefined, siteId);
  }

  async getAllRetakes(siteId?: string): Promise<AddonModLessonRetakeRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getAllRecords(ADDON_MOD_LESSON_RETAKES_TABLE);
  }

  async getAllLessonsWithData(siteId?: string): Promise<{ id: number; courseId: number }[]> {
    const [attempts, retakes] = await Promise.all([
      this.getAllAttempts(siteId).catch(() => []),
      this.getAllRetakes(siteId).catch(() => []),
    ]);
    const courses = new Map<number, number>();
    for (const { lessonid, courseid } of [...attempts, ...retakes])
      if (!courses.has(lessonid)) courses.set(lessonid, courseid);
    return [...courses].map(([id, courseId]) => ({ id, courseId }));
  }

  deleteAttempt(
    lessonId: number,
    retake: number,
    pageId: number,
    timemodified: number,
    siteId?: string,
  ): Promise<void> {
    return deleteFrom(
      ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
      { lessonid: lessonId, retake, pageid: pageId, timemodified },
      siteId,
    );
  }

  /**
   * Remembers that an attempt is about to be sent: if nobody answers, the site may have it all the same.
   *
   * @param sentAt The time in seconds.
   * @param sentAfter How many answers the site has to the same page.
   */
  async markAsSent(
    { lessonid, retake, pageid, timemodified }: AddonModLessonPageAttempt,
    sentAt: number,
    sentAfter: number,
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.updateRecords(
      ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
      { sentat: sentAt, sentafter: sentAfter },
      { lessonid, retake, pageid, timemodified },
    );
  }

  deleteRetake(lessonId: number, siteId?: string): Promise<void> {
    return deleteFrom(ADDON_MOD_LESSON_RETAKES_TABLE, { lessonid: lessonId }, siteId);
  }

  deleteRetakeAttemptsForPage(lessonId: number, retake: number, pageId: number, siteId?: string): Promise<void> {
    return deleteFrom(ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE, { lessonid: lessonId, retake, pageid: pageId }, siteId);
  }

  parsePageAttempt(record: AddonModLessonPageAttemptRecord): AddonModLessonPageAttempt {
    const { data, useranswer } = record;
    return {
      ...record,
      data: data ? CoreTextUtils.parseJSON<AddonModLessonFormData>(data) : null,
      useranswer: useranswer ? CoreTextUtils.parseJSON<unknown>(useranswer) : null,
    };
  }

  parsePageAttempts(records: AddonModLessonPageAttemptRecord[]): AddonModLessonPageAttempt[] {
    return records.map((record) => this.parsePageAttempt(record));
  }

  private async getAttempts(
    conditions: SQLiteDBRecordValues | undefined,
    siteId?: string,
  ): Promise<AddonModLessonPageAttempt[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return this.parsePageAttempts(
      await db.getRecords<AddonModLessonPageAttemptRecord>(ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE, conditions),
    );
  }

  private async changeRetake(...change: Parameters<AddonModLessonOfflineProvider['toRetakeRow']>): Promise<void> {
    await storeRows([await this.toRetakeRow(...change)]);
  }

  /** @param changes What changes of a retake that is stored already. */
  private async toRetakeRow(
    lessonId: number,
    courseId: number,
    retake: number,
    changes: Partial<AddonModLessonRetakeRecord>,
    siteId?: string,
  ): Promise<CoreWaitingRow> {
    const site = await CoreSites.getSite(siteId);
    return toWaitingRow<AddonModLessonRetakeRecord>(site, ADDON_MOD_LESSON_RETAKES_TABLE, {
      ...(await this.getRetakeWithFallback(lessonId, courseId, retake, siteId)),
      ...changes,
      // by the site's clock, as it is compared with the times of the site's own records
      timemodified: CoreSiteClock.timestamp(site),
    });
  }
}

export const AddonModLessonOffline = makeSingletonProxy(AddonModLessonOfflineProvider);

const toJson = (value: unknown): string | null =>
  value === undefined || value === null || value === '' ? null : JSON.stringify(value);

async function deleteFrom(table: string, conditions: SQLiteDBRecordValues, siteId?: string): Promise<void> {
  await (await CoreSites.getSiteDb(siteId)).deleteRecords(table, conditions);
}
