import { Injectable } from '@angular/core';
import { fetchLeftResults } from '@/core/services/iframe-utils/content-frames';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import type { Commit } from '@/device/content-frame/messages';
import { type CorePackageResultsRecord, PACKAGE_RESULTS_TABLE_NAME as TABLE } from './package-results/schema';

/**
 * How long it is known which results were dealt with, in milliseconds. Browsers write to the disk within some minutes
 * that the page around a package has let go of them; if they are ended before, the results come again.
 */
const MEMORY = 3_600_000;

/** The packages whose results are dealt with in the same way. */
export interface CorePackageSource {
  siteId: string;
  name: string;
}

/**
 * Keeps what people do in stored packages until the site has it, or the device keeps it elsewhere. The system may end
 * the app at any time: the page around a package keeps results until they are here, and from then on this does.
 */
@Injectable({ providedIn: 'root' })
export class CorePackageResultsService {
  /** The results that are being dealt with, by their ids. */
  private readonly current = new Map<string, Promise<void>>();
  private readonly recoveries = new Map<string, Promise<boolean>>();
  /**
   * The packages whose page has not come since the start of the app. That takes long to find out, and people wait for it
   * when they open an activity, so only the next start tries again.
   */
  private readonly missingPages = new Set<string>();
  private readonly logger = CoreLogger.getInstance('CorePackageResultsService');

  /**
   * Keeps results while they are being dealt with. Resolved when they are kept.
   *
   * @param handle If it fails, the results are left for `recover`.
   */
  async take(source: CorePackageSource, commit: Commit, handle: () => Promise<unknown>): Promise<void> {
    const { id } = commit;
    // they come from such a page, so on a slow device it has only come too late
    this.missingPages.clear();
    const keeping = this.keep(source, commit);
    const handling = handle()
      .then(() => CoreUtils.ignoreErrors(keeping))
      .then(() => this.finish(source, [id]))
      .finally(() => this.current.delete(id));
    this.current.set(id, handling);
    handling.catch((error: unknown) => this.logger.error('Results are left for the next time', error));
    // if the device is full, they can still be sent
    await keeping.catch(() => handling);
  }

  /** Resolved when all results that have come so far are dealt with, or left for `recover`. */
  async whenDealtWith(): Promise<void> {
    await Promise.allSettled(this.current.values());
  }

  /** Keeps results for `recover`, unless they have been here before. */
  async keep({ siteId, name }: CorePackageSource, { id, time, results }: Commit): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.execute(`INSERT OR IGNORE INTO ${TABLE} (id, source, time, results) VALUES (?, ?, ?, ?)`, [
      id,
      name,
      time,
      JSON.stringify(results),
    ]);
  }

  /**
   * Deals with what was left when the app ended. Answers whether nothing is left any more. Never fails: then the results
   * stay for the next time.
   *
   * @param folder Path of the package.
   * @param restore Gets the results in the order in which they were made.
   */
  recover(source: CorePackageSource, folder: string, restore: (left: Commit[]) => Promise<void>): Promise<boolean> {
    const key = `${source.siteId}#${source.name}`;
    const recovery =
      this.recoveries.get(key) ?? this.restoreLeft(source, folder, restore).finally(() => this.recoveries.delete(key));
    this.recoveries.set(key, recovery);
    return recovery;
  }

  /** Whether something waits for `recover`. */
  async hasLeft(source: CorePackageSource): Promise<boolean> {
    return (await this.getLeft(source)).length > 0;
  }

  private async restoreLeft(
    source: CorePackageSource,
    folder: string,
    restore: (left: Commit[]) => Promise<void>,
  ): Promise<boolean> {
    let isComplete = !this.missingPages.has(folder);
    const note = (error: unknown): void => {
      isComplete = false;
      this.logger.error('Error restoring results that were left', error);
    };
    if (isComplete)
      await fetchLeftResults(folder, (commit) => this.keep(source, commit)).catch((error: unknown) => {
        this.missingPages.add(folder);
        note(error);
      });
    try {
      const left = await this.getLeft(source);
      if (!left.length) return isComplete;
      await restore(left);
      await this.finish(
        source,
        left.map(({ id }) => id),
      );
    } catch (error) {
      note(error);
    }
    return isComplete;
  }

  private async getLeft({ siteId, name }: CorePackageSource): Promise<Commit[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const where = 'source = ? AND results IS NOT NULL';
    const rows = await db.getRecordsSelect<CorePackageResultsRecord>(TABLE, where, [name], 'rowid');
    return rows
      .filter(({ id }) => !this.current.has(id))
      .map(({ id, time, results }) => ({ id, time, results: JSON.parse(results!) as unknown }));
  }

  private async finish({ siteId, name }: CorePackageSource, ids: string[]): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const { sql, params } = db.whereClauseList('id', ids);
    await db.executeBatch([
      [`UPDATE ${TABLE} SET results = NULL, time = ? WHERE ${sql}`, [Date.now(), ...params]],
      [`DELETE FROM ${TABLE} WHERE source = ? AND results IS NULL AND time < ?`, [name, Date.now() - MEMORY]],
    ]);
  }
}

export const CorePackageResults = makeSingletonProxy(CorePackageResultsService);
