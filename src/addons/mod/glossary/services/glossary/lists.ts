/*
 * Reads lists of entries and categories from the site or its cache, and keeps a table of the page
 * on which each entry was seen. The methods for the different orders build their parameters and
 * key, then share one function that picks the site and makes the call. The alphabetical list also
 * fills the table, which later leads from an entry's id back to its glossary and page. Whole lists
 * are put together from pages, several at once for entries and one after the other for categories.
 */
import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import {
  ADDON_MOD_GLOSSARY_COMPONENT,
  ADDON_MOD_GLOSSARY_LIMIT_CATEGORIES,
  ADDON_MOD_GLOSSARY_LIMIT_ENTRIES,
  ADDON_MOD_GLOSSARY_SHOW_ALL_CATEGORIES,
} from '../../constants';
import type {
  AddonModGlossaryCategory,
  AddonModGlossaryEntries,
  AddonModGlossaryEntry,
  AddonModGlossaryListOptions,
  AddonModGlossaryReadOptions,
} from '../../types';
import { ADDON_MOD_GLOSSARY_ENTRY_PAGES_TABLE, type AddonModGlossaryEntryPage } from '../database';
import * as cacheKeys from './cache-keys';

export type AddonModGlossaryDateOrder = 'CREATION' | 'UPDATE';

/** How many pages are asked for at once: as many calls fit into one request. */
const PAGES_AT_ONCE = 10;

/** The entries of glossaries in each order that a site knows, page by page, and their categories. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryLists {
  getEntriesByAuthor(glossaryId: number, options?: AddonModGlossaryListOptions): Promise<AddonModGlossaryEntries> {
    const params = { id: glossaryId, letter: 'ALL', field: 'LASTNAME', sort: 'ASC' };
    return readPage('author', params, cacheKeys.getEntriesByAuthorCacheKey(glossaryId), options);
  }

  getEntriesByCategory(glossaryId: number, options?: AddonModGlossaryListOptions): Promise<AddonModGlossaryEntries> {
    const params = { id: glossaryId, categoryid: ADDON_MOD_GLOSSARY_SHOW_ALL_CATEGORIES };
    return readPage('category', params, cacheKeys.getEntriesByCategoryCacheKey(glossaryId), options);
  }

  getEntriesByDate(
    glossaryId: number,
    order: AddonModGlossaryDateOrder,
    options?: AddonModGlossaryListOptions,
  ): Promise<AddonModGlossaryEntries> {
    // The order goes both into the request and into the key. If it were missing from the key, the
    // list by creation and the one by update would overwrite each other's pages.
    return readPage(
      'date',
      { id: glossaryId, order, sort: 'DESC' },
      cacheKeys.getEntriesByDateCacheKey(glossaryId, order),
      options,
    );
  }

  /** Also remembers where the entries are, so that each of them can be found without a connection. */
  async getEntriesByLetter(
    glossaryId: number,
    options: AddonModGlossaryListOptions = {},
  ): Promise<AddonModGlossaryEntries> {
    // The same defaults as in readPage, so that the offset remembered below is the one that was
    // really asked for.
    const { from = 0, limit = ADDON_MOD_GLOSSARY_LIMIT_ENTRIES, siteId } = options;
    const page = await readPage(
      'letter',
      { id: glossaryId, letter: 'ALL' },
      cacheKeys.getEntriesByLetterCacheKey(glossaryId),
      options,
    );
    // Pages of another size aren't remembered: getEntryFromList asks with the usual limit, so an
    // offset from a differently cut list needn't match a stored page. Nobody waits for the table,
    // and a failure to write it doesn't spoil the page that was read.
    if (limit === ADDON_MOD_GLOSSARY_LIMIT_ENTRIES)
      void CoreUtils.ignoreErrors(this.storeEntries(glossaryId, page.entries, from, siteId));
    return page;
  }

  getEntriesBySearch(
    glossaryId: number,
    query: string,
    fullSearch: boolean,
    options?: AddonModGlossaryListOptions,
  ): Promise<AddonModGlossaryEntries> {
    const params = { id: glossaryId, query, fullsearch: fullSearch, order: 'CONCEPT', sort: 'ASC' };
    return readPage('search', params, cacheKeys.getEntriesBySearchCacheKey(glossaryId, query, fullSearch), options);
  }

  /** Reads every page of a list. */
  async fetchAllEntries(
    fetchPage: (options: AddonModGlossaryListOptions) => Promise<AddonModGlossaryEntries>,
    options: AddonModGlossaryListOptions = {},
  ): Promise<AddonModGlossaryEntry[]> {
    // The first page is read alone, as it tells the count and how many entries a page really
    // holds. That number, not the limit asked for, becomes the step, so that no entries are
    // skipped when the site gives fewer. An empty first page makes the step 0, and the loop
    // doesn't start.
    const { count, entries } = await fetchPage({ ...options, from: 0 });
    const size = entries.length;
    const all = [...entries];
    // With 300 entries and 25 on the first page, the first round asks for the offsets 25 to 250,
    // and the second starts at 275 and asks for that one alone.
    for (let start = size; size && start < count; start += size * PAGES_AT_ONCE) {
      const offsets = Array.from({ length: PAGES_AT_ONCE }, (_, index) => start + index * size).filter(
        (from) => from < count,
      );
      // Promise.all keeps the order of the offsets, so the entries stay sorted whichever page
      // arrives first. One page that fails makes the whole call reject, and the pages already read
      // are lost to the caller unless fetchPage noted something itself.
      const pages = await Promise.all(offsets.map((from) => fetchPage({ ...options, from })));
      all.push(...pages.flatMap((page) => page.entries));
      // after an empty page there is nothing more, though the site counts further entries, which it doesn't show
      if (pages.some((page) => !page.entries.length)) break;
    }
    return all;
  }

  async getAllCategories(
    glossaryId: number,
    options: AddonModGlossaryReadOptions = {},
  ): Promise<AddonModGlossaryCategory[]> {
    return this.getCategories(glossaryId, [], await CoreSites.getSite(options.siteId), options);
  }

  /** Adds the categories of a page, and of all that follow, to some that are known. */
  async getCategories(
    glossaryId: number,
    known: AddonModGlossaryCategory[],
    site: CoreSite,
    options: AddonModGlossaryListOptions = {},
  ): Promise<AddonModGlossaryCategory[]> {
    // The known categories are copied, so the caller's array stays as it was.
    const { from = 0, limit = ADDON_MOD_GLOSSARY_LIMIT_CATEGORIES } = options;
    const all = [...known];
    const preSets = preSetsFor(cacheKeys.getCategoriesCacheKey(glossaryId), options);
    // The loop ends inside, by the check after each page. With a limit of 20 and 45 categories, it
    // reads at 0, 20 and 40, and stops as 40 + 20 reaches 45.
    for (let offset = from; ; offset += limit) {
      const { count, categories } = await site.read<{ count: number; categories: AddonModGlossaryCategory[] }>(
        'mod_glossary_get_categories',
        { id: glossaryId, from: offset, limit },
        preSets,
      );
      all.push(...categories);
      // The check for an empty page keeps the loop from running on when the site counts more
      // categories than it gives.
      if (!categories.length || offset + limit >= count) return all;
    }
  }

  /**
   * Remembers a single entry, for callers that know its page without having the list at hand.
   */
  async storeEntryId(glossaryId: number, entryId: number, from: number, siteId?: string): Promise<void> {
    const record: AddonModGlossaryEntryPage = { entryid: entryId, glossaryid: glossaryId, pagefrom: from };
    await (await CoreSites.getSiteDb(siteId)).insertRecord(ADDON_MOD_GLOSSARY_ENTRY_PAGES_TABLE, record);
  }

  /** @param from Where the page begins in which they are. */
  async storeEntries(
    glossaryId: number,
    entries: AddonModGlossaryEntry[],
    from: number,
    siteId?: string,
  ): Promise<void> {
    const records = entries.map(({ id }): AddonModGlossaryEntryPage => ({
      entryid: id,
      glossaryid: glossaryId,
      pagefrom: from,
    }));
    // An empty page has nothing to remember, so the database isn't even opened for it.
    if (records.length)
      await (await CoreSites.getSiteDb(siteId)).insertRecords(ADDON_MOD_GLOSSARY_ENTRY_PAGES_TABLE, records);
  }

  /** Where an entry was seen last. Rejects when it never was. */
  async getStoredDataForEntry(entryId: number, siteId?: string): Promise<{ glossaryId: number; from: number }> {
    const db = await CoreSites.getSiteDb(siteId);
    const { glossaryid, pagefrom } = await db.getRecord<AddonModGlossaryEntryPage>(
      ADDON_MOD_GLOSSARY_ENTRY_PAGES_TABLE,
      { entryid: entryId },
    );
    return { glossaryId: glossaryid, from: pagefrom };
  }
}

/**
 * The last step of every list of entries. The order becomes the end of the function's name:
 * 'letter' calls `mod_glossary_get_entries_by_letter`. Offset and limit are added after the other
 * parameters, and the key stays the same for each page.
 */
async function readPage(
  order: string,
  params: Record<string, unknown>,
  cacheKey: string,
  options: AddonModGlossaryListOptions = {},
): Promise<AddonModGlossaryEntries> {
  const { from = 0, limit = ADDON_MOD_GLOSSARY_LIMIT_ENTRIES, siteId } = options;
  const site = await CoreSites.getSite(siteId);
  return site.read(`mod_glossary_get_entries_by_${order}`, { ...params, from, limit }, preSetsFor(cacheKey, options));
}

/** Lists are often read again, as they change whenever people write. */
const preSetsFor = (cacheKey: string, { cmId, readingStrategy }: AddonModGlossaryReadOptions): CoreSiteWSPreSets => ({
  cacheKey,
  updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
  component: ADDON_MOD_GLOSSARY_COMPONENT,
  componentId: cmId,
  typeExpected: 'record',
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});
