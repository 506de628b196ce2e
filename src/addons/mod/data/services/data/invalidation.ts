import { inject, Injectable } from '@angular/core';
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
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(cacheKeys.getDatabaseDataCacheKey(courseId));
  }

  async invalidateDatabaseAccessInformationData(dataId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKeyStartingWith(cacheKeys.getDatabaseAccessInformationDataPrefixCacheKey(dataId));
  }

  async invalidateEntriesData(dataId: number, siteId?: string): Promise<void> {
    await (
      await CoreSites.getSite(siteId)
    ).invalidateWsCacheForKeyStartingWith(cacheKeys.getEntriesPrefixCacheKey(dataId));
  }

  async invalidateEntryData(dataId: number, entryId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(cacheKeys.getEntryCacheKey(dataId, entryId));
  }

  async invalidateFieldsData(dataId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(cacheKeys.getFieldsCacheKey(dataId));
  }

  /** All answers about the database itself, but not about its entries. */
  async invalidateDatabaseWSData(dataId: number, siteId?: string): Promise<void> {
    await (
      await CoreSites.getSite(siteId)
    ).invalidateWsCacheForKeyStartingWith(cacheKeys.getDatabaseDataPrefixCacheKey(dataId));
  }

  async invalidateFiles(cmId: number, siteId?: string): Promise<void> {
    await CoreFilepool.invalidateFilesByComponent(
      siteId ?? CoreSites.getCurrentSiteId(),
      ADDON_MOD_DATA_COMPONENT,
      cmId,
    );
  }
}
