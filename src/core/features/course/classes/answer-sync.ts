import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreCourseLogHelper } from '../services/course-log-helper';
import type { CoreCourseModulePrefetchHandler } from '../services/course-module-prefetch-delegate';
import { CoreCourseActivitySyncBaseProvider, type CoreCourseActivityTable } from './activity-sync';

export interface CoreCourseAnswerSyncResult {
  warnings: string[];
  /** Whether an answer was sent to the site, or deleted because the site has refused it. */
  updated: boolean;
}

/** An answer that waits, as a row of its table. */
export interface CoreCourseStoredAnswer {
  userid: number;
  /** Name of the activity. */
  name: string;
}

/** The settings for one type of activity in which each user gives one answer. */
export interface CoreCourseAnswerSyncSettings {
  /** Component of the views that wait to be sent with the answers. */
  component: string;
  /** Name of the syncs in the log. */
  title: string;
  prefetchHandler: CoreCourseModulePrefetchHandler;
}

/** Base of the sync services for activities in which each user gives one answer. */
export abstract class CoreCourseAnswerSyncBaseProvider<
  Row extends CoreCourseStoredAnswer,
> extends CoreCourseActivitySyncBaseProvider<CoreCourseAnswerSyncResult> {
  protected abstract readonly settings: CoreCourseAnswerSyncSettings;
  protected abstract override readonly tables: readonly [CoreCourseActivityTable<Row>];

  /** @param before The row as it was before `noteSending`. */
  protected abstract send(row: Row, siteId: string, before: Row): Promise<void>;
  /** Tells the pages that an answer was sent in the background, or refused by the site. */
  protected abstract tell(id: number, userId: number, warnings: string[], siteId: string): void;
  /** Whether a row has no answer, so that there is nothing to send. */
  protected isEmpty?(row: Row): boolean;
  /** Stores that an answer is being sent: the app may be closed before it hears from the site. */
  protected noteSending?(row: Row, siteId: string): Promise<void>;
  /** Makes stored answers of the site old that `send` doesn't take care of. If it fails, the sync goes on. */
  protected invalidateAfterSync?(row: Row, siteId: string): Promise<void>;

  getSyncId(id: number, userId: number): string {
    return `${id}#${userId}`;
  }

  /** @param force Whether to sync also what was synced a short while ago. */
  protected async syncAll(siteId?: string, force = false): Promise<void> {
    const [{ table, idColumn }] = this.tables;
    await this.syncOnSites(
      this.settings.title,
      async (site) => {
        const rows = await (await CoreSites.getSiteDb(site)).getAllRecords<Row>(table);
        await CoreUtils.allPromises(
          rows.map(async (row) => {
            const id = Number(row[idColumn as keyof Row]);
            const result = await this.syncUnlessDeleted(id, site, () =>
              force ? this.syncOne(id, row.userid, site) : this.syncOneIfNeeded(id, row.userid, site),
            );
            // the activity shows them when it is opened
            if (result) await this.keepSyncWarnings(this.getSyncId(id, row.userid), result.warnings, site);
            if (result?.updated) this.tell(id, row.userid, result.warnings, site);
          }),
        );
      },
      siteId,
    );
  }

  protected async syncOneIfNeeded(
    id: number,
    userId: number,
    siteId?: string,
  ): Promise<CoreCourseAnswerSyncResult | undefined> {
    return (await this.isSyncNeeded(this.getSyncId(id, userId), siteId)) ? this.syncOne(id, userId, siteId) : undefined;
  }

  /** @param userId The user of the site by default. */
  protected async syncOne(id: number, userId?: number, siteId?: string): Promise<CoreCourseAnswerSyncResult> {
    const site = await CoreSites.getSite(siteId);
    const user = userId ?? site.getUserId();
    return this.startSync(this.getSyncId(id, user), site.getId(), () => this.performSync(id, user, site.getId()));
  }

  protected async performSync(id: number, userId: number, siteId: string): Promise<CoreCourseAnswerSyncResult> {
    const result: CoreCourseAnswerSyncResult = { warnings: [], updated: false };
    const { component, prefetchHandler } = this.settings;
    const [table] = this.tables;
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(component, id, siteId));

    const key = { [table.idColumn]: id, userid: userId };
    const db = await CoreSites.getSiteDb(siteId);
    const [row] = await db.getRecords<Row>(table.table, key);
    if (row && !this.isEmpty?.(row)) {
      if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
      await this.noteSending?.(row, siteId);
      await this.sendStoredChange(result, row.name, { ...table, siteId, key }, (current) =>
        this.send(current, siteId, row),
      );
      await CoreUtils.ignoreErrors(this.invalidateAfterSync?.(row, siteId) ?? Promise.resolve());
      await this.prefetchInstanceAfterUpdate(prefetchHandler, id, siteId);
    }
    await CoreUtils.ignoreErrors(this.setSyncTime(this.getSyncId(id, userId), siteId));
    return result;
  }
}
