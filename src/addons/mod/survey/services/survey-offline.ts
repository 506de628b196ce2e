/*
 * Stores, reads and deletes the survey answers that wait in the site's database. The answers are
 * JSON text in the table and a list elsewhere: toAnswersRow writes the text and parseAnswers turns
 * it back. The survey id and the user id together find a record, so the methods for one set fall
 * back to the same user when none is given.
 */
import { Injectable } from '@angular/core';
import { getSendingTime } from '@/core/classes/arrived';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModSurveyAnswer } from '../types';
import {
  ADDON_MOD_SURVEY_ANSWERS_TABLE,
  type AddonModSurveyAnswersDBRecord,
  type AddonModSurveyOfflineData,
} from './database';

/** Keeps answers until the site has them: one set for each survey and user. The user of the site is the default. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyOfflineProvider {
  /**
   * Builds the row without storing it. saveAnswers stores it at once, while submitAnswers in
   * AddonModSurvey hands it to trySending.
   */
  async toAnswersRow(
    surveyId: number,
    name: string,
    courseId: number,
    answers: AddonModSurveyAnswer[],
    siteId?: string,
    userId?: number,
  ): Promise<CoreWaitingRow<AddonModSurveyAnswersDBRecord>> {
    const site = await CoreSites.getSite(siteId);
    const record: AddonModSurveyAnswersDBRecord = {
      surveyid: surveyId,
      name,
      courseid: courseId,
      userid: userId ?? site.getUserId(),
      answers: JSON.stringify(answers),
      timecreated: Date.now(),
      sentat: null,
    };
    return toWaitingRow(site, ADDON_MOD_SURVEY_ANSWERS_TABLE, record);
  }

  /**
   * Takes the same arguments as toAnswersRow, so a change to its parameters carries over to the
   * callers of this method.
   */
  async saveAnswers(...answers: Parameters<AddonModSurveyOfflineProvider['toAnswersRow']>): Promise<void> {
    await storeRows([await this.toAnswersRow(...answers)]);
  }

  /**
   * Changes nothing but sentat: the answers must stay, since the reply may get lost and they may
   * have to be sent again.
   */
  async markAsSent(surveyId: number, userId: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.updateRecords(
      ADDON_MOD_SURVEY_ANSWERS_TABLE,
      { sentat: await getSendingTime(siteId) },
      { surveyid: surveyId, userid: userId },
    );
  }

  /** Rejects when there are none. */
  async getSurveyData(surveyId: number, siteId?: string, userId?: number): Promise<AddonModSurveyOfflineData> {
    const site = await CoreSites.getSite(siteId);
    const key = { surveyid: surveyId, userid: userId ?? site.getUserId() };
    return parseAnswers(await site.getDb().getRecord(ADDON_MOD_SURVEY_ANSWERS_TABLE, key));
  }

  /**
   * A missing record, a failed read and a record without a list of answers all give an empty list.
   */
  async getSurveyAnswers(surveyId: number, siteId?: string, userId?: number): Promise<AddonModSurveyAnswer[]> {
    const data = await this.getSurveyData(surveyId, siteId, userId).catch(() => undefined);
    return data?.answers ?? [];
  }

  /**
   * A stored but empty set counts as no answers, so it doesn't close the form.
   */
  async hasAnswers(surveyId: number, siteId?: string, userId?: number): Promise<boolean> {
    return (await this.getSurveyAnswers(surveyId, siteId, userId)).length > 0;
  }

  /** The answers of all users of the site. */
  async getAllData(siteId?: string): Promise<AddonModSurveyOfflineData[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getAllRecords<AddonModSurveyAnswersDBRecord>(ADDON_MOD_SURVEY_ANSWERS_TABLE)).map(parseAnswers);
  }

  async deleteSurveyAnswers(surveyId: number, siteId?: string, userId?: number): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site
      .getDb()
      .deleteRecords(ADDON_MOD_SURVEY_ANSWERS_TABLE, { surveyid: surveyId, userid: userId ?? site.getUserId() });
  }
}

export const AddonModSurveyOffline = makeSingletonProxy(AddonModSurveyOfflineProvider);

/**
 * The list is undefined when the text gives none, so callers have to allow for that. The other
 * columns are copied unchanged.
 */
export const parseAnswers = (record: AddonModSurveyAnswersDBRecord): AddonModSurveyOfflineData => ({
  ...record,
  answers: CoreTextUtils.parseJSON<AddonModSurveyAnswer[] | undefined>(record.answers, undefined),
});
