import { Injectable, type OnDestroy } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import type { CoreAppSchema } from '@/core/classes/database/schema';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { afterFirstContent } from '@/core/singletons/first-content';
import { whenIdle } from '@/core/singletons/idle';
import { CoreLogger } from '@/core/singletons/logger';

/** A task that runs regularly in the background. */
export interface CoreCronHandler {
  /** Unique. */
  name: string;
  /**
   * Does the work.
   *
   * @param siteId Id of the account. Without it, the handler decides itself.
   * @param force Whether a sync sends all items, even those that were synced a short while ago.
   */
  execute(siteId?: string, force?: boolean): Promise<unknown> | void;
  /** The time between two runs, in milliseconds. */
  getInterval?(): number;
  /** Whether the task is a sync; true by default. */
  isSync?(): boolean;
  /** Whether the task also runs when the user syncs a site in the settings, even if it isn't a sync. */
  canManualSync?(): boolean;
}

const DEFAULT_INTERVAL = CoreConstants.MILLISECONDS_HOUR;
/** Tasks only start after this time, so that the first pages load faster. In milliseconds. */
const START_DELAY = 10000;
const TABLE_NAME = 'cron';

interface CronRecord {
  /** Name of the handler. */
  id: string;
  /** The last time that the task was run, in milliseconds. */
  time: number;
}

const SCHEMA: CoreAppSchema = {
  name: 'CoreCronDelegate',
  version: 1,
  tables: [
    {
      name: TABLE_NAME,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'time', type: 'INTEGER', notNull: true },
      ],
    },
  ],
};

/** Runs the background tasks of all features. */
@Injectable({ providedIn: 'root' })
export class CoreCronDelegateService implements OnDestroy {
  private readonly handlers = new Map<string, CoreCronHandler>();
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** Names of the handlers that are running. */
  private readonly running = new Set<string>();
  /** Names of the handlers whose next run also sends items that were synced a short while ago. */
  private readonly forced = new Set<string>();
  private readonly table = asyncInstance(() => this.openTable());
  private readonly logger = CoreLogger.getInstance('CoreCronDelegate');
  /** Ends when the next task can start. */
  private queue = Promise.resolve();
  private isDestroyed = false;

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.timers.forEach((timer) => clearTimeout(timer));
  }

  async initializeDatabase(): Promise<void> {
    await this.table.getInstance();
  }

  register(handler: CoreCronHandler): void {
    this.handlers.set(handler.name, handler);
    void this.scheduleFirstRun(handler);
  }

  /** Runs a handler now. Its next regular run comes one interval later. */
  async forceCronHandlerExecution(name: string): Promise<void> {
    const handler = this.handlers.get(name);
    if (!handler) throw new CoreError(`There is no cron handler '${name}'.`);
    this.schedule(handler, intervalOf(handler));
    await this.execute(handler);
  }

  /** Syncs everything of a site. All handlers are run, even if one of them fails. Then this rejects. */
  async forceSyncExecution(siteId: string): Promise<void> {
    const handlers = [...this.handlers.values()].filter(syncsManually);
    await CoreUtils.allPromises(handlers.map((handler) => this.execute(handler, siteId, true)));
  }

  hasManualSyncHandlers(): boolean {
    return [...this.handlers.values()].some(syncsManually);
  }

  /**
   * Runs all tasks, as nearly all of them need a connection and may have waited for it. Syncs also send items that were
   * synced a short while ago.
   */
  startNetworkHandlers(): void {
    this.handlers.forEach((handler) => void this.runPeriodically(handler, true));
  }

  private async scheduleFirstRun(handler: CoreCronHandler): Promise<void> {
    const lastRun = (await this.table.getOneByPrimaryKey({ id: handler.name }).catch(() => undefined))?.time ?? 0;
    // the handler may have been run by another call meanwhile
    if (this.isDestroyed || this.timers.has(handler.name)) return;
    const sinceLastRun = Math.max(Date.now() - lastRun, 0);
    const interval = intervalOf(handler);
    this.schedule(handler, Math.max(interval - sinceLastRun, Math.min(interval, START_DELAY)));
  }

  private schedule(handler: CoreCronHandler, delay: number): void {
    clearTimeout(this.timers.get(handler.name));
    this.timers.set(
      handler.name,
      setTimeout(() => void this.runPeriodically(handler), delay),
    );
  }

  private async runPeriodically(handler: CoreCronHandler, force = false): Promise<void> {
    if (force) this.forced.add(handler.name);
    this.schedule(handler, intervalOf(handler));
    if (this.running.has(handler.name)) return;

    this.running.add(handler.name);
    try {
      // Most tasks are due at the same time. They start one after the other, each when the app is idle, as they would
      // slow down a page that opens meanwhile. Forced syncs don't wait for each other, as people want their work to be
      // sent.
      // A log-in may have begun while the task was waiting, and its first page must not be slowed down either.
      await (force ? whenIdle() : (this.queue = this.queue.then(whenIdle).then(afterFirstContent)));
      const isForced = this.forced.delete(handler.name);
      if (this.isDestroyed || (isSync(handler) && (await this.mustWaitForWifi()))) return;
      await this.execute(handler, undefined, isForced);
    } catch (error) {
      this.logger.error(`Cron handler '${handler.name}' failed`, error);
    } finally {
      this.running.delete(handler.name);
      // The connection came back during this run. The run may have failed without it, so it is repeated.
      if (this.forced.has(handler.name)) void this.runPeriodically(handler);
    }
  }

  private async execute(handler: CoreCronHandler, siteId?: string, force = false): Promise<void> {
    this.logger.debug(`Run cron handler '${handler.name}'`);
    await handler.execute(siteId, force);
    // The time of a run is only stored if it was successful. Otherwise, the task runs again right after the next start
    // of the app.
    if (!siteId) await this.table.insert({ id: handler.name, time: Date.now() }).catch(() => undefined);
  }

  private async mustWaitForWifi(): Promise<boolean> {
    return (
      CoreNetwork.isNetworkAccessLimited() &&
      !!(await CoreConfig.get<number | boolean>(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, true))
    );
  }

  private async openTable(): Promise<CoreDatabaseTableProxy<CronRecord>> {
    // if the table is missing, reading it fails below
    await CoreApp.createTablesFromSchema(SCHEMA).catch(() => undefined);
    const config = { cachingStrategy: CoreDatabaseCachingStrategy.Eager };
    const table = new CoreDatabaseTableProxy<CronRecord>(config, CoreApp.getDB(), TABLE_NAME);
    await table.initialize();
    return table;
  }
}

function intervalOf(handler: CoreCronHandler): number {
  return handler.getInterval?.() || DEFAULT_INTERVAL;
}

function isSync(handler: CoreCronHandler): boolean {
  return handler.isSync?.() ?? true;
}

function syncsManually(handler: CoreCronHandler): boolean {
  return isSync(handler) || !!handler.canManualSync?.();
}

export const CoreCronDelegate = makeSingletonProxy(CoreCronDelegateService);
