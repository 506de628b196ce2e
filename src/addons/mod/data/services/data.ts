import { inject, Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_DATA_COMPONENT, ADDON_MOD_DATA_ENTRIES_PER_PAGE, ADDON_MOD_DATA_ENTRY_CHANGED } from '../constants';
import * as cacheKeys from './data/cache-keys';
import { AddonModDataInvalidation } from './data/invalidation';
import { AddonModDataReads, formatEntryContents } from './data/reads';
import { AddonModDataWrites } from './data/writes';

export type * from '../types';

/** Reads and changes databases and their entries on the site. The files in `data/` contain the code. */
@Injectable({ providedIn: 'root' })
export class AddonModDataProvider {
  static readonly COMPONENT = ADDON_MOD_DATA_COMPONENT;
  static readonly PER_PAGE = ADDON_MOD_DATA_ENTRIES_PER_PAGE;
  static readonly ENTRY_CHANGED = ADDON_MOD_DATA_ENTRY_CHANGED;

  private readonly reads = inject(AddonModDataReads);
  private readonly writes = inject(AddonModDataWrites);
  private readonly invalidation = inject(AddonModDataInvalidation);

  // The next functions read data.
  readonly getDatabase = this.reads.getDatabase.bind(this.reads);
  readonly getDatabaseById = this.reads.getDatabaseById.bind(this.reads);
  readonly getDatabaseAccessInformation = this.reads.getDatabaseAccessInformation.bind(this.reads);
  readonly getFields = this.reads.getFields.bind(this.reads);
  readonly getEntries = this.reads.getEntries.bind(this.reads);
  readonly getEntry = this.reads.getEntry.bind(this.reads);
  readonly searchEntries = this.reads.searchEntries.bind(this.reads);
  readonly fetchAllEntries = this.reads.fetchAllEntries.bind(this.reads);
  readonly formatEntryContents = formatEntryContents;

  // The next functions change data.
  readonly addEntry = this.writes.addEntry.bind(this.writes);
  readonly editEntry = this.writes.editEntry.bind(this.writes);
  readonly deleteEntry = this.writes.deleteEntry.bind(this.writes);
  readonly approveEntry = this.writes.approveEntry.bind(this.writes);
  readonly addEntryOnline = this.writes.addEntryOnline.bind(this.writes);
  readonly editEntryOnline = this.writes.editEntryOnline.bind(this.writes);
  readonly deleteEntryOnline = this.writes.deleteEntryOnline.bind(this.writes);
  readonly approveEntryOnline = this.writes.approveEntryOnline.bind(this.writes);
  readonly checkFields = this.writes.checkFields.bind(this.writes);
  readonly logView = this.writes.logView.bind(this.writes);

  // The next functions make stored answers old, so that the site is asked again.
  readonly invalidateContent = this.invalidation.invalidateContent.bind(this.invalidation);
  readonly invalidateDatabaseData = this.invalidation.invalidateDatabaseData.bind(this.invalidation);
  readonly invalidateDatabaseAccessInformationData = this.invalidation.invalidateDatabaseAccessInformationData.bind(
    this.invalidation,
  );
  readonly invalidateEntriesData = this.invalidation.invalidateEntriesData.bind(this.invalidation);
  readonly invalidateEntryData = this.invalidation.invalidateEntryData.bind(this.invalidation);
  readonly invalidateFieldsData = this.invalidation.invalidateFieldsData.bind(this.invalidation);
  readonly invalidateDatabaseWSData = this.invalidation.invalidateDatabaseWSData.bind(this.invalidation);
  readonly invalidateFiles = this.invalidation.invalidateFiles.bind(this.invalidation);

  // The keys of stored answers.
  readonly getDatabaseDataCacheKey = cacheKeys.getDatabaseDataCacheKey;
  readonly getDatabaseDataPrefixCacheKey = cacheKeys.getDatabaseDataPrefixCacheKey;
  readonly getDatabaseAccessInformationDataPrefixCacheKey = cacheKeys.getDatabaseAccessInformationDataPrefixCacheKey;
  readonly getDatabaseAccessInformationDataCacheKey = cacheKeys.getDatabaseAccessInformationDataCacheKey;
  readonly getEntriesPrefixCacheKey = cacheKeys.getEntriesPrefixCacheKey;
  readonly getEntriesCacheKey = cacheKeys.getEntriesCacheKey;
  readonly getEntryCacheKey = cacheKeys.getEntryCacheKey;
  readonly getFieldsCacheKey = cacheKeys.getFieldsCacheKey;
}

export const AddonModData = makeSingletonProxy(AddonModDataProvider);
