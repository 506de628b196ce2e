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
import { whenIdle } from '@/core/singletons/idle';
import { CoreLogger } from '@/core/singletons/logger';

/** A periodic background job. */
export interface CoreCronHandler {
  /** Unique. */
  name: string;
  /**
   * Does the work.
   *
   * @param siteId The site to work on; without it the handler chooses.
   * @param force Whether a sync sends every item, not only those that are due.
   */
  execute(siteId?: string, force?: boolean): Promise<unknown> | void;
  /** Milliseconds between runs. */
  getInterval?(): number;
  /** Whether the job is a sync; it is when this is missing. */
  isSync?(): boolean;
  /** Whether the job also runs when the user asks to synchronise a site, though it is no sync. */
  canManualSync?(): boolean;
}

const DEFAULT_INTERVAL = CoreConstants.MILLISECONDS_HOUR;
/** Jobs that are overdue at the start let the first screens have the device to themselves, in milliseconds. */
const START_DELAY = 10000;
const TABLE_NAME = 'cron';

interface CronRecord {
  /** Name of the handler. */
  id: string;
  /** When it last did its work, in milliseconds. */
  time: number;
}

const SCHEMA: CoreAppSchema = {
  name: 'CoreCronDelegate',
  version: 1,
  tables: [{
    name: TABLE_NAME,
    columns: [
      { name: 'id', type: 'TEXT', primaryKey: true },
      { name: 'time', type: 'INTEGER', notNull: true },
    ],
  }],
};

/** Runs the periodic jobs of all features. */
@Injectable({ providedIn: 'root' })
export class CoreCronDelegateService implements OnDestroy {
  private readonly handlers = new Map<string, CoreCronHandler>();
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** Names of the handlers whose periodic run is going on. */
  private readonly running = new Set<string>();
  /** Names of those whose next run also sends what was synced a moment ago. */
  private readonly forced = new Set<string>();
  private readonly table = asyncInstance(() => this.openTable());
  private readonly logger = CoreLogger.getInstance('CoreCronDelegate');
  /** Ends when the last job that is due may begin. */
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

  /** Runs a handler now, and counts its interval from now on. */
  async forceCronHandlerExecution(name: string): Promise<void> {
    const handler = this.handlers.get(name);
    if (!handler) throw new CoreError(`There is no cron handler '${name}'.`);
    this.schedule(handler, intervalOf(handler));
    await this.execute(handler);
  }

  /** Synchronises everything in a site. Rejects after all handlers have finished when one of them failed. */
  async forceSyncExecution(siteId: string): Promise<void> {
    const handlers = [...this.handlers.values()].filter(syncsManually);
    await CoreUtils.allPromises(handlers.map((handler) => this.execute(handler, siteId, true)));
  }

  hasManualSyncHandlers(): boolean {
    return [...this.handlers.values()].some(syncsManually);
  }

  /** Runs what had to wait for the network. Nearly every job needs it, so these are all. Syncs also send what was synced a moment ago. */
  startNetworkHandlers(): void {
    this.handlers.forEach((handler) => void this.runPeriodically(handler, true));
  }

  private async scheduleFirstRun(handler: CoreCronHandler): Promise<void> {
    const lastRun = (await this.table.getOneByPrimaryKey({ id: handler.name }).catch(() => undefined))?.time ?? 0;
    if (this.isDestroyed || this.timers.has(handler.name)) return; // the app has ended, or it was forced in the meantime
    const sinceLastRun = Math.max(Date.now() - lastRun, 0);
    const interval = intervalOf(handler);
    this.schedule(handler, Math.max(interval - sinceLastRun, Math.min(interval, START_DELAY)));
  }

  private schedule(handler: CoreCronHandler, delay: number): void {
    clearTimeout(this.timers.get(handler.name));
    this.timers.set(handler.name, setTimeout(() => void this.runPeriodically(handler), delay));
  }

  private async runPeriodically(handler: CoreCronHandler, force = false): Promise<void> {
    if (force) this.forced.add(handler.name);
    this.schedule(handler, intervalOf(handler));
    if (this.running.has(handler.name)) return;

    this.running.add(handler.name);
    try {
      // most are due at the same moment, and would hold up a page that opens then; but people wait for what they have written to be sent
      await (force ? whenIdle() : this.queue = this.queue.then(whenIdle));
      const isForced = this.forced.delete(handler.name);
      if (this.isDestroyed || (isSync(handler) && await this.mustWaitForWifi())) return;
      await this.execute(handler, undefined, isForced);
    } catch (error) {
      this.logger.error(`Cron handler '${handler.name}' failed`, error);
    } finally {
      this.running.delete(handler.name);
      // the line came back during a run that may have failed for want of it
      if (this.forced.has(handler.name)) void this.runPeriodically(handler);
    }
  }

  private async execute(handler: CoreCronHandler, siteId?: string, force = false): Promise<void> {
    this.logger.debug(`Run cron handler '${handler.name}'`);
    await handler.execute(siteId, force);
    // A run that failed, or whose record did, is not recorded: after the next start of the app the job is due at once.
    if (!siteId) await this.table.insert({ id: handler.name, time: Date.now() }).catch(() => undefined);
  }

  private async mustWaitForWifi(): Promise<boolean> {
    return CoreNetwork.isNetworkAccessLimited() && !!await CoreConfig.get<number | boolean>(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, true);
  }

  private async openTable(): Promise<CoreDatabaseTableProxy<CronRecord>> {
    await CoreApp.createTablesFromSchema(SCHEMA).catch(() => undefined); // a table that is missing shows below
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
