/*
 * Gives the shared sync class what is particular to choices: the table of waiting answers, the
 * texts of the chosen options, the way to send a row and the event that tells of the result. The
 * public methods pass on to that class. A row is sent by the online method that fits its deleting
 * flag. When the site refuses it, a fresh read of the options decides whether the row had arrived
 * before, and only then does the refusal count as success.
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
import { ADDON_MOD_CHOICE_AUTO_SYNCED, ADDON_MOD_CHOICE_COMPONENT, ADDON_MOD_CHOICE_SYNC_INTERVAL } from '../constants';
import { AddonModChoice } from './choice';
import { AddonModChoiceOffline } from './choice-offline';
import { ADDON_MOD_CHOICE_RESPONSES_TABLE, type AddonModChoiceResponseDBRecord } from './database';
import { AddonModChoicePrefetchHandler } from './handlers/prefetch';

const RESPONSES: CoreCourseActivityTable<AddonModChoiceResponseDBRecord> = {
  table: ADDON_MOD_CHOICE_RESPONSES_TABLE,
  idColumn: 'choiceid',
  getTexts: async (record, siteId) => {
    const { choiceid, responses } = AddonModChoiceOffline.parseResponse(record);
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
    // When the options can't be read, the answer simply has no texts, and the error goes no
    // further.
    const known = await CoreUtils.ignoreErrors(AddonModChoice.getOptions(choiceid, options), []);
    // The texts come in the order of the options, not of the stored ids: with options 4, 5 and 7,
    // the answer "[7,4]" gives the texts of 4 and then 7. An id that matches no option is left
    // out.
    return known.filter(({ id }) => responses.includes(id)).map(({ text }) => text);
  },
};

/** Sends the answers to choices that wait on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceSyncProvider extends CoreCourseAnswerSyncBaseProvider<AddonModChoiceResponseDBRecord> {
  static readonly AUTO_SYNCED = ADDON_MOD_CHOICE_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_CHOICE_SYNC_INTERVAL;
  protected override componentTranslatableString = 'choice';
  protected readonly settings = {
    component: ADDON_MOD_CHOICE_COMPONENT,
    title: 'all choices',
    prefetchHandler: AddonModChoicePrefetchHandler,
  };

  protected readonly tables = [RESPONSES] as const;

  constructor() {
    super('AddonModChoiceSyncProvider');
  }

  syncAllChoices(siteId?: string, force?: boolean): Promise<void> {
    return this.syncAll(siteId, force);
  }

  syncChoiceIfNeeded(
    choiceId: number,
    userId: number,
    siteId?: string,
  ): Promise<CoreCourseAnswerSyncResult | undefined> {
    return this.syncOneIfNeeded(choiceId, userId, siteId);
  }

  syncChoice(choiceId: number, userId?: number, siteId?: string): Promise<CoreCourseAnswerSyncResult> {
    return this.syncOne(choiceId, userId, siteId);
  }

  protected async send(row: AddonModChoiceResponseDBRecord, siteId: string): Promise<void> {
    const { choiceid, deleting, responses } = AddonModChoiceOffline.parseResponse(row);
    try {
      // An empty list is passed on as it is, since for a deletion it stands for all options.
      if (deleting) await AddonModChoice.deleteResponsesOnline(choiceid, responses, siteId);
      else await AddonModChoice.submitResponseOnline(choiceid, responses, siteId);
    } catch (error) {
      // The order of the tests matters: only a refusal by the site leads to the extra request, and
      // any other error is thrown on at once. A refusal is swallowed only if the site already
      // shows what the row asks for.
      if (!CoreUtils.isWebServiceError(error) || !(await this.hasArrived(row, siteId))) throw error;
    }
  }

  /**
   * Whether the site already has an answer that it has just refused: the answer may have arrived the first time, when
   * the line was too bad to hear so.
   */
  private async hasArrived(row: AddonModChoiceResponseDBRecord, siteId: string): Promise<boolean> {
    const { choiceid, deleting, responses } = AddonModChoiceOffline.parseResponse(row);
    // A stored copy could date from before the first attempt, so only the network can answer this.
    const options = await askSite(() =>
      AddonModChoice.getOptions(choiceid, { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK }),
    );
    // An empty list would pass the test of every option, so it is ruled out first. For an answer
    // of 4 and 7, both must be checked and all other options unchecked. For a deletion of 4, only
    // option 4 must be unchecked, and the others don't matter. For a deletion with no ids, no
    // option may be checked.
    return (
      options.length > 0 &&
      options.every(({ id, checked }) =>
        deleting ? !checked || (responses.length > 0 && !responses.includes(id)) : checked === responses.includes(id),
      )
    );
  }

  /**
   * The event goes out for the site whose answers were synced, which need not be the one on
   * screen.
   */
  protected tell(choiceId: number, userId: number, warnings: string[], siteId: string): void {
    CoreEvents.trigger(ADDON_MOD_CHOICE_AUTO_SYNCED, { choiceId, userId, warnings }, siteId);
  }
}

export const AddonModChoiceSync = makeSingletonProxy(AddonModChoiceSyncProvider);
