import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreSearchHistoryDBRecord } from '../types';
import { SEARCH_HISTORY_TABLE_NAME } from './search-history-db';

/** Stores the texts of earlier searches, separately for each place where the user can search. */
@Injectable({ providedIn: 'root' })
export class CoreSearchHistoryProvider {
  /** The number of texts that are kept for each place. */
  static readonly HISTORY_LIMIT = 10;

  /** The texts of earlier searches, with the latest first. */
  async getSearchHistory(searchArea: string, siteId?: string): Promise<CoreSearchHistoryDBRecord[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const history = await db.getRecords<CoreSearchHistoryDBRecord>(SEARCH_HISTORY_TABLE_NAME, {
      searcharea: searchArea,
    });
    return history.sort((a, b) => (b.lastused || 0) - (a.lastused || 0));
  }

  /** Stores a text, or counts it once more. */
  async insertOrUpdateSearchText(searchArea: string, text: string, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const key = { searcharea: searchArea, searchedtext: text };
    const known = await db.getRecord<CoreSearchHistoryDBRecord>(SEARCH_HISTORY_TABLE_NAME, key).catch(() => undefined);
    await db.insertRecord(SEARCH_HISTORY_TABLE_NAME, { ...key, lastused: Date.now(), times: (known?.times ?? 0) + 1 });
    if (known) return;

    const history = await this.getSearchHistory(searchArea, siteId);
    if (history.length <= CoreSearchHistoryProvider.HISTORY_LIMIT) return;
    const { searchedtext } = history[history.length - 1];
    await db.deleteRecords(SEARCH_HISTORY_TABLE_NAME, { searcharea: searchArea, searchedtext });
  }
}

export const CoreSearchHistory = makeSingletonProxy(CoreSearchHistoryProvider);
