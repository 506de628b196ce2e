/*
 * Sends waiting answers to the site, for one survey or for all of them. The base class runs the
 * sync and calls the hooks here: isEmpty judges a row, noteSending records the time, send submits,
 * invalidateAfterSync makes the stored list old, and tell announces the result. The recorded time
 * is what lets a later attempt recognise answers that had already arrived although the reply was
 * lost.
 */
import { Injectable } from '@angular/core';
import { askSite } from '@/core/classes/arrived';
import type { CoreCourseActivityTable } from '@/core/features/course/classes/activity-sync';
import {
  CoreCourseAnswerSyncBaseProvider,
  type CoreCourseAnswerSyncResult,
} from '@/core/features/course/classes/answer-sync';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { getAnswerTexts } from '../classes/answer-texts';
import { ADDON_MOD_SURVEY_AUTO_SYNCED, ADDON_MOD_SURVEY_COMPONENT, ADDON_MOD_SURVEY_SYNC_INTERVAL } from '../constants';
import { ADDON_MOD_SURVEY_ANSWERS_TABLE, type AddonModSurveyAnswersDBRecord } from './database';
import { AddonModSurveyPrefetchHandler } from './handlers/prefetch';
import { AddonModSurvey } from './survey';
import { AddonModSurveyOffline, parseAnswers } from './survey-offline';

const ANSWERS: CoreCourseActivityTable<AddonModSurveyAnswersDBRecord> = {
  table: ADDON_MOD_SURVEY_ANSWERS_TABLE,
  idColumn: 'surveyid',
  // The record holds its answers as JSON text, so they are parsed before they are matched with the
  // questions.
  getTexts: (record, siteId) => getAnswerTexts(parseAnswers(record), siteId),
};

/** Sends the answers to surveys that wait on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveySyncProvider extends CoreCourseAnswerSyncBaseProvider<AddonModSurveyAnswersDBRecord> {
  static readonly AUTO_SYNCED = ADDON_MOD_SURVEY_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_SURVEY_SYNC_INTERVAL;
  protected override componentTranslatableString = 'survey';
  protected readonly settings = {
    component: ADDON_MOD_SURVEY_COMPONENT,
    title: 'all surveys',
    prefetchHandler: AddonModSurveyPrefetchHandler,
  };

  protected readonly tables = [ANSWERS] as const;

  constructor() {
    super('AddonModSurveySyncProvider');
  }

  syncAllSurveys(siteId?: string, force?: boolean): Promise<void> {
    return this.syncAll(siteId, force);
  }

  /**
   * Unlike syncSurvey, this needs a user id and can give undefined instead of a result.
   */
  syncSurveyIfNeeded(
    surveyId: number,
    userId: number,
    siteId?: string,
  ): Promise<CoreCourseAnswerSyncResult | undefined> {
    return this.syncOneIfNeeded(surveyId, userId, siteId);
  }

  syncSurvey(surveyId: number, userId?: number, siteId?: string): Promise<CoreCourseAnswerSyncResult> {
    return this.syncOne(surveyId, userId, siteId);
  }

  /**
   * Text that yields no list counts as empty, just like '[]'.
   */
  protected override isEmpty(row: AddonModSurveyAnswersDBRecord): boolean {
    return !parseAnswers(row).answers?.length;
  }

  protected override noteSending({ surveyid, userid }: AddonModSurveyAnswersDBRecord, siteId: string): Promise<void> {
    return AddonModSurveyOffline.markAsSent(surveyid, userid, siteId);
  }

  /**
   * The earlier sending time is taken from the third argument and not from row. Suppose a first
   * attempt set sentat and its reply was lost: the second attempt is refused with a web service
   * error, isDone finds the survey done, and the method returns as if it had sent the answers now.
   */
  protected async send(
    row: AddonModSurveyAnswersDBRecord,
    siteId: string,
    { sentat }: AddonModSurveyAnswersDBRecord,
  ): Promise<void> {
    const { surveyid, courseid } = row;
    try {
      await AddonModSurvey.submitAnswersOnline(surveyid, parseAnswers(row).answers ?? [], siteId, courseid);
    } catch (error) {
      // The site has the answers from the first time they were sent. Only its reply was lost.
      if (CoreUtils.isWebServiceError(error) && sentat && (await this.isDone(surveyid, courseid, siteId))) return;
      // Reached for errors that aren't from the web service, for a refusal without an earlier
      // attempt, and when the site says that the survey isn't done.
      throw error;
    }
  }

  /** Rejects when the site can't be asked: the answers then go on waiting. */
  private async isDone(surveyId: number, courseId: number, siteId: string): Promise<boolean> {
    // A cached list may be older than the lost reply and still say that the survey is open, so
    // only the network will do.
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const surveys = await askSite(async () => [await AddonModSurvey.getSurveyById(courseId, surveyId, options)]);
    return surveys.some(({ surveydone }) => surveydone);
  }

  /** The list of surveys tells whether the user has answered. */
  protected override async invalidateAfterSync(
    { courseid }: AddonModSurveyAnswersDBRecord,
    siteId: string,
  ): Promise<void> {
    await AddonModSurvey.invalidateSurveyData(courseid, siteId);
  }

  /**
   * The survey component compares both ids with its own to decide whether to refresh.
   */
  protected tell(surveyId: number, userId: number, warnings: string[], siteId: string): void {
    CoreEvents.trigger(ADDON_MOD_SURVEY_AUTO_SYNCED, { surveyId, userId, warnings }, siteId);
  }
}

export const AddonModSurveySync = makeSingletonProxy(AddonModSurveySyncProvider);
