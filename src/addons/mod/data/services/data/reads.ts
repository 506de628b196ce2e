/*
 * Fetches databases, fields, access information and entries through the site's web services. Each
 * method gets the site, asks it with a cache key and options built by shared helpers, and reshapes
 * the answer where callers need another form. Databases are picked out of the list for their
 * course, and entries get their contents keyed by field id. A search differs in passing no cache
 * key. When this module loads, it also registers how to find the stored answer that belongs to a
 * rated entry.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { moduleNotFound } from '@/core/features/course/classes/module-not-found';
import { storesRatings } from '@/core/features/rating/classes/stored-ratings';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { writeSearchItems } from '../../classes/search-items';
import { ADDON_MOD_DATA_COMPONENT, ADDON_MOD_DATA_ENTRIES_PER_PAGE } from '../../constants';
import type {
  AddonModDataAccessInfo,
  AddonModDataDatabaseRecord,
  AddonModDataEntries,
  AddonModDataEntriesOptions,
  AddonModDataEntryAnswer,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
  AddonModDataReadOptions,
  AddonModDataSearchOptions,
  AddonModDataWSEntry,
} from '../../types';
import { AddonModData } from '../data';
import * as cacheKeys from './cache-keys';

/**
 * The answer as the site sends it, with the contents of each entry still a list.
 */
type EntriesAnswer = Omit<AddonModDataEntries, 'entries'> & { entries: AddonModDataWSEntry[] };

// Ratings know the course module, while the key of an entry needs the database id, hence the
// lookup, preferably from the cache. `AddonModData` is only used inside the callback because
// `../data` imports this module in turn and may not be ready when this line runs.
storesRatings('mod_data', async ({ courseid, instanceid, itemid }, siteId) => {
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
  return cacheKeys.getEntryCacheKey((await AddonModData.getDatabase(courseid, instanceid, options)).id, itemid);
});

/** Reads databases and their entries from the site. */
@Injectable({ providedIn: 'root' })
export class AddonModDataReads {
  /** @param cmId Course module id. */
  async getDatabase(
    courseId: number,
    cmId: number,
    options?: AddonModDataReadOptions,
  ): Promise<AddonModDataDatabaseRecord> {
    return this.findDatabase(courseId, ({ coursemodule }) => coursemodule === cmId, options);
  }

  async getDatabaseById(
    courseId: number,
    dataId: number,
    options?: AddonModDataReadOptions,
  ): Promise<AddonModDataDatabaseRecord> {
    // Uses the same stored list as the lookup by course module, so asking both ways for one course
    // shares one cache key.
    return this.findDatabase(courseId, ({ id }) => id === dataId, options);
  }

  /** What the user can do in a group. Without a group, what the user can do in general. */
  async getDatabaseAccessInformation(
    dataId: number,
    options: AddonModDataReadOptions & { groupId?: number } = {},
  ): Promise<AddonModDataAccessInfo> {
    // Group 0 stands for no group, both in the request and in the key, so the general answer is
    // stored apart from those of the groups.
    const { groupId = 0 } = options;
    const site = await CoreSites.getSite(options.siteId);
    return site.read(
      'mod_data_get_data_access_information',
      { databaseid: dataId, groupid: groupId },
      preSetsFor(cacheKeys.getDatabaseAccessInformationDataCacheKey(dataId, groupId), options),
    );
  }

  async getFields(dataId: number, options: AddonModDataReadOptions = {}): Promise<AddonModDataFieldRecord[]> {
    const site = await CoreSites.getSite(options.siteId);
    const { fields } = await site.read<{ fields?: AddonModDataFieldRecord[] }>(
      'mod_data_get_fields',
      { databaseid: dataId },
      preSetsFor(cacheKeys.getFieldsCacheKey(dataId), options, CoreSiteUpdateFrequency.RARELY),
    );
    // Only a missing list is an error. A database without fields gives an empty array, which
    // passes.
    if (!fields) throw new CoreError('No fields were returned.');
    // the site answers names as HTML, and names them as they are when it says what is wrong in an entry
    return fields.map((field) => ({ ...field, name: CoreTextUtils.decodeHTML(field.name) }));
  }

  /** One page of the entries. */
  async getEntries(dataId: number, options: AddonModDataEntriesOptions = {}): Promise<AddonModDataEntries> {
    const site = await CoreSites.getSite(options.siteId);
    // The key names the database and the group, but not the page or the sort order, so
    // invalidating it concerns all pages of that group.
    return formatEntries(
      await site.read<EntriesAnswer>(
        'mod_data_get_entries',
        listParams(dataId, options),
        preSetsFor(cacheKeys.getEntriesCacheKey(dataId, options.groupId), options, CoreSiteUpdateFrequency.SOMETIMES),
      ),
    );
  }

  /** All entries of a group. Loads page after page. */
  async fetchAllEntries(dataId: number, options: AddonModDataEntriesOptions = {}): Promise<AddonModDataEntryRecord[]> {
    const { page: firstPage = 0, perPage = ADDON_MOD_DATA_ENTRIES_PER_PAGE } = options;
    const all: AddonModDataEntryRecord[] = [];
    // With 25 per page and 60 entries, the loop stops after page 2, since 3 * 25 >= 60. A page
    // size of 0 or less ends it after one request, because the product would never reach a
    // positive total. Starting at a later page leaves out the entries before it.
    for (let page = firstPage; ; page++) {
      const { entries, totalcount } = await this.getEntries(dataId, { ...options, page, perPage });
      all.push(...entries);
      if (perPage <= 0 || (page + 1) * perPage >= totalcount) return all;
    }
  }

  async getEntry(
    dataId: number,
    entryId: number,
    options: AddonModDataReadOptions = {},
  ): Promise<AddonModDataEntryAnswer> {
    const site = await CoreSites.getSite(options.siteId);
    // The site needs only the entry id; the database id just goes into the key.
    // `getCacheUsingCacheKey` has the stored answer looked up by that key, the same one that is
    // registered for ratings above.
    const answer = await site.read<{ entry: AddonModDataWSEntry; ratinginfo?: CoreRatingInfo }>(
      'mod_data_get_entry',
      { entryid: entryId, returncontents: true },
      {
        ...preSetsFor(cacheKeys.getEntryCacheKey(dataId, entryId), options, CoreSiteUpdateFrequency.SOMETIMES),
        getCacheUsingCacheKey: true,
      },
    );
    return { ...answer, entry: formatEntryContents(answer.entry) };
  }

  async searchEntries(dataId: number, options: AddonModDataSearchOptions = {}): Promise<AddonModDataEntries> {
    // Prefers the network unless told otherwise. Empty search text or missing advanced criteria
    // are left out of the request altogether.
    const { siteId, cmId, search, advSearch, readingStrategy = CoreSitesReadingStrategy.PREFER_NETWORK } = options;
    const site = await CoreSites.getSite(siteId);
    const params = {
      ...listParams(dataId, options),
      ...(search && { search }),
      ...(advSearch && { advsearch: writeSearchItems(advSearch) }),
    };
    return formatEntries(
      await site.read<EntriesAnswer>('mod_data_search_entries', params, {
        component: ADDON_MOD_DATA_COMPONENT,
        componentId: cmId,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      }),
    );
  }

  private async findDatabase(
    courseId: number,
    isWanted: (database: AddonModDataDatabaseRecord) => boolean,
    options: AddonModDataReadOptions = {},
  ): Promise<AddonModDataDatabaseRecord> {
    const site = await CoreSites.getSite(options.siteId);
    // The answer covers the whole course and is shared by its databases, so `cmId` is removed from
    // the options to avoid linking it to a single module.
    const { databases } = await site.read<{ databases: AddonModDataDatabaseRecord[] }>(
      'mod_data_get_databases_by_courses',
      { courseids: [courseId] },
      preSetsFor(
        cacheKeys.getDatabaseDataCacheKey(courseId),
        { ...options, cmId: undefined },
        CoreSiteUpdateFrequency.RARELY,
      ),
    );
    const database = databases.find(isWanted);
    // The error is itself built asynchronously, so it must be awaited before it is thrown;
    // otherwise callers would catch a promise.
    if (!database) throw await moduleNotFound(cacheKeys.getDatabaseDataCacheKey(courseId), options.siteId);
    return database;
  }
}

/** Converts the list of an entry's contents into an object with the field ids as keys. */
export function formatEntryContents(entry: AddonModDataWSEntry): AddonModDataEntryRecord {
  // Contents for fields 4 and 9 become `{ 4: …, 9: … }`, so callers can look up a field directly.
  // An entry without contents gets an empty object, and if a field occurred twice, the last one
  // would win.
  return {
    ...entry,
    contents: Object.fromEntries((entry.contents ?? []).map((content) => [content.fieldid, content])),
  };
}

const formatEntries = (answer: EntriesAnswer): AddonModDataEntries => ({
  ...answer,
  entries: answer.entries.map(formatEntryContents),
});

/**
 * Shared by listing and searching. The defaults replace only undefined values, so a page size of 0
 * reaches the site as it is. Contents are always requested, since the formatting of entries relies
 * on them.
 */
const listParams = (
  dataId: number,
  {
    page = 0,
    perPage = ADDON_MOD_DATA_ENTRIES_PER_PAGE,
    groupId = 0,
    sort = 0,
    order = 'DESC',
  }: AddonModDataEntriesOptions,
) => ({ databaseid: dataId, returncontents: true, page, perpage: perPage, groupid: groupId, sort, order });

/**
 * The frequency is compared with undefined rather than tested for truth, so a value of 0 is still
 * passed on. The settings of the reading strategy are spread last and win over the ones before
 * them.
 */
const preSetsFor = (
  cacheKey: string,
  { cmId, readingStrategy }: AddonModDataReadOptions,
  updateFrequency?: CoreSiteUpdateFrequency,
): CoreSiteWSPreSets => ({
  cacheKey,
  component: ADDON_MOD_DATA_COMPONENT,
  componentId: cmId,
  typeExpected: 'record',
  ...(updateFrequency !== undefined && { updateFrequency }),
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});
