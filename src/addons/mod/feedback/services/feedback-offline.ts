import { Injectable } from '@angular/core';
import { beginSending } from '@/core/classes/arrived';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModFeedbackResponses } from '../types';
import {
  ADDON_MOD_FEEDBACK_RESPONSES_TABLE as TABLE,
  type AddonModFeedbackOfflineResponse,
  type AddonModFeedbackResponseDBRecord,
} from './database';

/** How long it may take until the site has a page that is being sent, in seconds. */
const SENDING_TIME = 60;

/** Keeps the answers of pages until the site has them. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackOfflineProvider {
  /**
   * @param goPrevious Whether the user went back from the page.
   * @param sentAt When it is being sent, if so.
   */
  async toResponsesRow(
    feedbackId: number,
    page: number,
    responses: AddonModFeedbackResponses,
    courseId: number,
    siteId?: string,
    goPrevious = false,
    sentAt?: number,
  ): Promise<CoreWaitingRow<AddonModFeedbackResponseDBRecord>> {
    const site = await CoreSites.getSite(siteId);
    const record: AddonModFeedbackResponseDBRecord = {
      feedbackid: feedbackId,
      page,
      courseid: courseId,
      responses: JSON.stringify(responses),
      // if only the site's answer gets lost, its response is newer than this, and must not look like somebody else's
      timemodified: CoreSiteClock.timestamp(site) + (sentAt ? SENDING_TIME : 0),
      goprevious: goPrevious ? 1 : 0,
      sentat: sentAt ?? null,
    };
    return toWaitingRow(site, TABLE, record);
  }

  async saveResponses(...responses: Parameters<AddonModFeedbackOfflineProvider['toResponsesRow']>): Promise<void> {
    await storeRows([await this.toResponsesRow(...responses)]);
  }

  /**
   * To be called before one of the pages is sent. That makes the site's response newer than the other pages, which
   * would then count as outdated. So all of them get a later time first, even if the app is closed right after sending.
   */
  async dateAnew(pages: AddonModFeedbackOfflineResponse[], siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const timemodified = CoreSiteClock.timestamp(site) + SENDING_TIME;
    await Promise.all(
      pages.map(({ feedbackid, page }) => site.getDb().updateRecords(TABLE, { timemodified }, { feedbackid, page })),
    );
  }

  /** To be called right before a page is sent. Keeps the time of an earlier attempt. */
  async noteSent({ feedbackid, page, sentat }: AddonModFeedbackOfflineResponse, siteId: string): Promise<void> {
    if (sentat) return;
    const { since } = await beginSending(null, siteId);
    await (await CoreSites.getSiteDb(siteId)).updateRecords(TABLE, { sentat: since }, { feedbackid, page });
  }

  /** Rejects when there are none. */
  async getFeedbackPageResponses(
    feedbackId: number,
    page: number,
    siteId?: string,
  ): Promise<AddonModFeedbackOfflineResponse> {
    const db = await CoreSites.getSiteDb(siteId);
    return this.parseResponse(
      await db.getRecord<AddonModFeedbackResponseDBRecord>(TABLE, { feedbackid: feedbackId, page }),
    );
  }

  async getFeedbackResponses(feedbackId: number, siteId?: string): Promise<AddonModFeedbackOfflineResponse[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getRecords<AddonModFeedbackResponseDBRecord>(TABLE, { feedbackid: feedbackId })).map((record) =>
      this.parseResponse(record),
    );
  }

  async getAllFeedbackResponses(siteId?: string): Promise<AddonModFeedbackOfflineResponse[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getAllRecords<AddonModFeedbackResponseDBRecord>(TABLE)).map((record) =>
      this.parseResponse(record),
    );
  }

  async hasFeedbackOfflineData(feedbackId: number, siteId?: string): Promise<boolean> {
    return (await this.getFeedbackResponses(feedbackId, siteId)).length > 0;
  }

  async deleteFeedbackPageResponses(feedbackId: number, page: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(TABLE, { feedbackid: feedbackId, page });
  }

  parseResponse(record: AddonModFeedbackResponseDBRecord): AddonModFeedbackOfflineResponse {
    return { ...record, responses: CoreTextUtils.parseJSON<AddonModFeedbackResponses>(record.responses, {}) };
  }
}

export const AddonModFeedbackOffline = makeSingletonProxy(AddonModFeedbackOfflineProvider);
