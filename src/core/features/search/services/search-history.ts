import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreSearchHistoryDBRecord } from '../types';
import { SEARCH_HISTORY_TABLE_NAME } from './search-history-db';

/** Remembers what the user has looked for, for each place where one can search. */
@Injectable({ providedIn: 'root' })
export class CoreSearchHistoryProvider {
  /** How many texts are kept for a place. */
  static readonly HISTORY_LIMIT = 10;

  /** The latest first. */
  async getSearchHistory(searchArea: string, siteId?: string): Promise<CoreSearchHistoryDBRecord[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const history = await db.getRecords<CoreSearchHistoryDBRecord>(SEARCH_HISTORY_TABLE_NAME, { searcharea: searchArea });
    return history.sort((a, b) => (b.lastused || 0) - (a.lastused || 0));
  }

  /** Counts one more search of a text. */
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
