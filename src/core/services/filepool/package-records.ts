import { inject, Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { asyncInstance } from '@/core/classes/async-instance';
import { inOrEqual } from '@/core/classes/database/conditions';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { lazyKeyedMap } from '@/core/classes/lazy-map';
import { CoreConstants } from '@/core/constants';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type CoreFilepoolPackageEntry, PACKAGES_TABLE_NAME } from './database';
import { CoreFilepoolRecords } from './records';

/** Stores the status of packages. A package is everything that an item needs offline. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolPackageRecords {
  private readonly records = inject(CoreFilepoolRecords);

  private readonly packages = lazyKeyedMap((siteId) =>
    asyncInstance(() =>
      CoreSites.getSiteTable<CoreFilepoolPackageEntry>(PACKAGES_TABLE_NAME, {
        siteId,
        // kept in memory, as a course asks for each of its activities, and most have no record
        config: { cachingStrategy: CoreDatabaseCachingStrategy.Eager },
        onDestroy: () => delete this.packages[siteId],
      }),
    ),
  );

  getId(component: string, componentId?: string | number): string {
    return Md5.hashStr(`${component}#${this.records.fixComponentId(componentId)}`);
  }

  /** Rejects when there is no record of the package. */
  async get(siteId: string, component: string, componentId?: string | number): Promise<CoreFilepoolPackageEntry> {
    return this.packages[siteId].getOneByPrimaryKey({ id: this.getId(component, componentId) });
  }

  /** The records of several packages, by their ids. */
  async getByIds(siteId: string, ids: string[]): Promise<Map<string, CoreFilepoolPackageEntry>> {
    const { sql, params } = inOrEqual(ids, true, null);
    const wanted = new Set(ids);
    const entries = await this.packages[siteId].getManyWhere({
      sql: `id ${sql}`,
      sqlParams: params,
      js: ({ id }) => wanted.has(id),
    });
    return new Map(entries.map((entry) => [entry.id, entry]));
  }

  async getStatus(siteId: string, component: string, componentId?: string | number): Promise<string> {
    const entry = await this.get(siteId, component, componentId).catch(() => undefined);
    return entry?.status || CoreConstants.NOT_DOWNLOADED;
  }

  /**
   * Whether a package is still being downloaded. This is checked before the end of the download is stored, as the user
   * may have deleted the package meanwhile.
   */
  async isDownloading(siteId: string, component: string, componentId?: string | number): Promise<boolean> {
    return (await this.getStatus(siteId, component, componentId)) === CoreConstants.DOWNLOADING;
  }

  async getPreviousStatus(siteId: string, component: string, componentId?: string | number): Promise<string> {
    const entry = await this.get(siteId, component, componentId).catch(() => undefined);
    return entry?.previous || CoreConstants.NOT_DOWNLOADED;
  }

  /** @param extra Any text of the caller. By default, the stored one stays. */
  async storeStatus(
    siteId: string,
    status: string,
    component: string,
    componentId?: string | number,
    extra?: string,
  ): Promise<void> {
    const stored = await this.get(siteId, component, componentId).catch(() => undefined);
    if (stored?.status === status) return;

    const isStart = status === CoreConstants.DOWNLOADING;
    const site = await CoreSites.getSite(siteId);
    await this.packages[siteId].insert({
      id: this.getId(component, componentId),
      component,
      componentId: this.records.fixComponentId(componentId),
      status,
      previous: stored?.status,
      updated: Date.now(),
      downloadTime: isStart ? CoreSiteClock.timestamp(site) : stored?.downloadTime,
      previousDownloadTime: isStart ? stored?.downloadTime : stored?.previousDownloadTime,
      extra: extra || stored?.extra,
    });
    this.triggerChanged(siteId, status, component, componentId);
  }

  /** Restores the previous status, after a download that has failed. */
  async setPreviousStatus(siteId: string, component: string, componentId?: string | number): Promise<string> {
    const { id, status: oldStatus, previous, previousDownloadTime } = await this.get(siteId, component, componentId);
    const status = previous || CoreConstants.NOT_DOWNLOADED;
    await this.packages[siteId].update(
      {
        status,
        updated: Date.now(),
        ...(oldStatus === CoreConstants.DOWNLOADING && { downloadTime: previousDownloadTime ?? 0 }),
      },
      { id },
    );
    this.triggerChanged(siteId, status, component, componentId);
    return status;
  }

  async updateDownloadTime(siteId: string, component: string, componentId?: string | number): Promise<void> {
    // the site's clock is used, as the site is asked for changes since this time
    const downloadTime = CoreSiteClock.timestamp(await CoreSites.getSite(siteId));
    await this.packages[siteId].update({ downloadTime }, { id: this.getId(component, componentId) });
  }

  async clear(siteId: string): Promise<void> {
    const entries = await this.packages[siteId].getMany();
    await this.packages[siteId].delete();
    for (const { component, componentId } of entries) {
      if (component) this.triggerChanged(siteId, CoreConstants.NOT_DOWNLOADED, component, componentId);
    }
  }

  triggerChanged(siteId: string, status: string, component: string, componentId?: string | number): void {
    const data = { component, componentId: this.records.fixComponentId(componentId), status };
    Zone.run(() => CoreEvents.trigger(CoreEvents.PACKAGE_STATUS_CHANGED, data, siteId));
  }

  /** Combines the statuses of several packages. Call it for each of them, with the result so far. */
  combine(current: string | undefined, next: string): string {
    const priority = [
      CoreConstants.NOT_DOWNLOADABLE,
      CoreConstants.DOWNLOADED,
      CoreConstants.DOWNLOADING,
      CoreConstants.OUTDATED,
      CoreConstants.NOT_DOWNLOADED,
    ];
    const soFar = current || CoreConstants.NOT_DOWNLOADABLE;
    return priority.indexOf(next) > priority.indexOf(soFar) ? next : soFar;
  }
}
