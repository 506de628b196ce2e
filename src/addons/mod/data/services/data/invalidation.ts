/*
 * Marks stored answers as old by the same keys under which the reads store them. Where one exact
 * key is enough it is matched whole; where an answer exists per group, the beginning of the key is
 * matched instead. The method for a database's whole content combines several of the narrower ones
 * and first needs a read to learn the database id.
 */
import { inject, Injectable } from '@angular/core';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_DATA_COMPONENT } from '../../constants';
import * as cacheKeys from './cache-keys';
import { AddonModDataReads } from './reads';

/** Makes stored answers about databases old, so that the site is asked again. */
@Injectable({ providedIn: 'root' })
export class AddonModDataInvalidation {
  private readonly reads = inject(AddonModDataReads);

  /** All answers about one database and its entries. */
  async invalidateContent(cmId: number, courseId: number, siteId?: string): Promise<void> {
    // The keys contain the database id, but callers only know the course module, so the database
    // is looked up before its list is made old. The files need no id and are started at once, so a
    // failed lookup doesn't keep them from being invalidated.
    await CoreUtils.allPromises([
      this.reads
        .getDatabase(courseId, cmId, { siteId })
        .then(({ id }) =>
          Promise.all([
            this.invalidateDatabaseData(courseId, siteId),
            this.invalidateDatabaseWSData(id, siteId),
            this.invalidateFieldsData(id, siteId),
          ]),
        ),
      this.invalidateFiles(cmId, siteId),
    ]);
  }

  async invalidateDatabaseData(courseId: number, siteId?: string): Promise<void> {
    await invalidate(cacheKeys.getDatabaseDataCacheKey(courseId), siteId);
  }

  async invalidateDatabaseAccessInformationData(dataId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(cacheKeys.getDatabaseAccessInformationDataPrefixCacheKey(dataId), siteId);
  }

  async invalidateEntriesData(dataId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(cacheKeys.getEntriesPrefixCacheKey(dataId), siteId);
  }

  async invalidateEntryData(dataId: number, entryId: number, siteId?: string): Promise<void> {
    await invalidate(cacheKeys.getEntryCacheKey(dataId, entryId), siteId);
  }

  async invalidateFieldsData(dataId: number, siteId?: string): Promise<void> {
    await invalidate(cacheKeys.getFieldsCacheKey(dataId), siteId);
  }

  /** All answers about the database itself, but not about its entries. */
  async invalidateDatabaseWSData(dataId: number, siteId?: string): Promise<void> {
    // This key is also the beginning of the keys for access information, entries, single entries
    // and fields, so those become old too. The course's list of databases has a key of its own and
    // isn't matched.
    await invalidateStartingWith(cacheKeys.getDatabaseDataPrefixCacheKey(dataId), siteId);
  }

  async invalidateFiles(cmId: number, siteId?: string): Promise<void> {
    await CoreFilepool.invalidateFilesByComponent(
      siteId ?? CoreSites.getCurrentSiteId(),
      ADDON_MOD_DATA_COMPONENT,
      cmId,
    );
  }
}
