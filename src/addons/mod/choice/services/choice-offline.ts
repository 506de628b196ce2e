/*
 * Stores, reads and deletes the answers that wait in the site's database, in one table keyed by
 * choice and user. toResponseRow only builds a row: saveResponse stores it at once, while the
 * choice service hands the builder to its own send-or-store step. Records that are read pass
 * through parseResponse, which turns the JSON text of the ids back into a list.
 */
import { Injectable } from '@angular/core';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_CHOICE_RESPONSES_TABLE,
  type AddonModChoiceOfflineResponse,
  type AddonModChoiceResponseDBRecord,
} from './database';

/** Keeps answers until the site has them: one for each choice and user. The user of the site is the default. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceOfflineProvider {
  /** @param responses Ids of options: those that the user has chosen or, when deleting, those to take back. */
  async toResponseRow(
    choiceId: number,
    name: string,
    courseId: number,
    responses: number[],
    deleting: boolean,
    siteId?: string,
    userId?: number,
  ): Promise<CoreWaitingRow> {
    const site = await CoreSites.getSite(siteId);
    // The list becomes JSON text and the flag a number, to fit the columns: taking back options 4
    // and 7 is stored as responses "[4,7]" with deleting 1.
    const record: AddonModChoiceResponseDBRecord = {
      choiceid: choiceId,
      name,
      courseid: courseId,
      userid: userId ?? site.getUserId(),
      responses: JSON.stringify(responses),
      deleting: deleting ? 1 : 0,
      timecreated: Date.now(),
    };
    return toWaitingRow(site, ADDON_MOD_CHOICE_RESPONSES_TABLE, record);
  }

  /**
   * The parameters are derived from toResponseRow, so a change there applies here too.
   */
  async saveResponse(...response: Parameters<AddonModChoiceOfflineProvider['toResponseRow']>): Promise<void> {
    await storeRows([await this.toResponseRow(...response)]);
  }

  /** Rejects when there is none. */
  async getResponse(choiceId: number, siteId?: string, userId?: number): Promise<AddonModChoiceOfflineResponse> {
    const site = await CoreSites.getSite(siteId);
    // These two columns are the primary key of the table, so at most one record can match.
    const key = { choiceid: choiceId, userid: userId ?? site.getUserId() };
    return this.parseResponse(await site.getDb().getRecord(ADDON_MOD_CHOICE_RESPONSES_TABLE, key));
  }

  async hasResponse(choiceId: number, siteId?: string, userId?: number): Promise<boolean> {
    // Each failure counts as having no answer, also when the site or its database can't be opened.
    const response = await this.getResponse(choiceId, siteId, userId).catch(() => undefined);
    return !!response?.choiceid;
  }

  /** The answers of all users of the site. */
  async getResponses(siteId?: string): Promise<AddonModChoiceOfflineResponse[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getAllRecords<AddonModChoiceResponseDBRecord>(ADDON_MOD_CHOICE_RESPONSES_TABLE)).map((record) =>
      this.parseResponse(record),
    );
  }

  async deleteResponse(choiceId: number, siteId?: string, userId?: number): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // Deletes by the full key, so that answers of other users to the same choice stay.
    await site
      .getDb()
      .deleteRecords(ADDON_MOD_CHOICE_RESPONSES_TABLE, { choiceid: choiceId, userid: userId ?? site.getUserId() });
  }

  parseResponse(record: AddonModChoiceResponseDBRecord): AddonModChoiceOfflineResponse {
    // Works on a copy, so the record passed in keeps its text. Only responses changes its type;
    // deleting stays 1 or 0.
    return { ...record, responses: CoreTextUtils.parseJSON<number[]>(record.responses, []) };
  }
}

export const AddonModChoiceOffline = makeSingletonProxy(AddonModChoiceOfflineProvider);
