import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { GONE_CODES, NO_ENTRY_CODES } from '@/protocol';
import type { SQLiteDBRecordValues } from './database/types';
import { CoreError } from './errors/error';
import { CoreSyncBlockedError } from './errors/sync-blocked-error';

type ItemId = string | number;

/** A table in which changes wait, and what the user keeps of a row when the site refuses it. */
export interface CoreSyncTable<R extends object = object> {
  table: string;
  /** What the user has written or chosen, in words: text or HTML. What is no text is left out. */
  getTexts?(record: R, siteId: string): readonly unknown[] | Promise<readonly unknown[]>;
  /** Where the files wait that belong to the row. */
  getFolders?(record: R, siteId: string): Promise<string[]>;
}

/** A change that waits as a row of the account's database. */
export interface CoreSyncStoredChange<R extends object = object> extends CoreSyncTable<R> {
  siteId: string;
  /** Columns that tell the row from all others. */
  key: SQLiteDBRecordValues;
}

/** What the user keeps of a change that the site refuses. */
export interface CoreSyncWrittenWork {
  siteId: string;
  texts: readonly unknown[];
  folders?: string[];
}

/** How many changes of one item a sync sends when the user goes on changing it. */
const MAX_NEWER_CHANGES = 5;

/** Base of every sync service. `T` is the result of synchronising one item. */
export class CoreSyncBaseProvider<T = void> {
  /** Milliseconds after which an item's sync is due again. */
  syncInterval = 300000;

  /** Key of the feature's readable name. */
  protected componentTranslatableString = 'generic component';
  /** The syncs going on, by site and item. */
  protected syncPromises: Record<string, Record<string, Promise<T>>> = {};
  protected logger: CoreLogger;
  private translatedComponent?: string;
  /** Warnings are kept and taken one after the other, so that none is lost or told twice. */
  private lastWarningsChange: Promise<void> = Promise.resolve();

  /** @param component Name of the sync service itself. */
  constructor(readonly component: string) {
    this.logger = CoreLogger.getInstance(component);
  }

  get componentTranslate(): string {
    this.translatedComponent ??= Translate.instant(this.componentTranslatableString);
    return this.translatedComponent;
  }

  getUniqueSyncId(id: ItemId): string {
    return `${this.component}#${id}`;
  }

  /** Remembers a sync while it goes on, and answers its result. */
  async addOngoingSync(id: ItemId, promise: Promise<T>, siteId = CoreSites.getCurrentSiteId()): Promise<T> {
    if (!siteId) throw new CoreError('CoreSyncBaseProvider: Site ID not supplied');

    const syncs = this.syncPromises[siteId] ??= {};
    const uniqueId = this.getUniqueSyncId(id);
    const sync = promise.finally(() => {
      if (syncs[uniqueId] === sync) delete syncs[uniqueId];
    });
    syncs[uniqueId] = sync;
    return sync;
  }

  /**
   * Synchronises an item. Whoever asks for it while that goes on gets the same result, but not its warnings: who has started the sync
   * tells them, or keeps them. So pages look for kept warnings after their own sync.
   *
   * @param blockComponent Name under which pages block the item while the user works on it. Then this rejects.
   */
  protected async startSync(id: ItemId, siteId: string, sync: () => Promise<T>, blockComponent?: string): Promise<T> {
    const ongoing = this.getOngoingSync(id, siteId);
    if (ongoing) return this.join(ongoing);

    if (blockComponent && CoreSync.isBlocked(blockComponent, id, siteId)) {
      this.logger.debug(`Cannot sync ${id} because it is blocked.`);
      throw new CoreSyncBlockedError(Translate.instant('core.errorsyncblocked', { $a: this.componentTranslate }));
    }
    this.logger.debug(`Try to sync ${id}`);
    return this.addOngoingSync(id, sync().catch((error: unknown) => { throw explainNoEntry(error); }), siteId);
  }

  /**
   * Sends a change that waits in a table, and is the way to do it: whatever the user does meanwhile, no older change wins over a newer
   * one, and nothing goes that was not sent. The row is read right before it is sent, and deleted only if it still is what was sent;
   * a newer one is sent next. For the rest, as `sendChange`.
   *
   * @param send Sends the row as it is now.
   * @returns Whether nothing waits any more, so that files that belong to the change can go too.
   */
  protected async sendStoredChange<R extends object>(
    result: { updated: boolean; warnings: string[] }, name: string, change: CoreSyncStoredChange<R>,
    send: (record: R) => Promise<unknown>,
  ): Promise<boolean> {
    const { siteId, table, key } = change;
    const db = await CoreSites.getSiteDb(siteId);
    for (let attempt = 0; attempt < MAX_NEWER_CHANGES; attempt++) {
      const [record] = await db.getRecords<R>(table, key);
      if (!record) return true; // the user has taken it back

      let isForgotten = false;
      await this.sendOrRefuse(result, name, () => send({ ...record }), async () => {
        isForgotten = await db.deleteRecords(table, { ...record } as SQLiteDBRecordValues) > 0;
      }, () => describeWork(change, record, siteId));
      if (isForgotten) return true;
    }
    return false; // somebody who is still typing: the next sync sends the rest
  }

  /**
   * Sends a change that was made offline. Once the site has decided, the change is forgotten; if it was refused, with a warning.
   * A change that merely did not arrive stays for the next time, and this rejects.
   *
   * For changes that are more than one row. Read them in `send`, and forget only what was sent: the user may have gone on meanwhile.
   *
   * @param name What the user calls the changed item.
   */
  protected async sendChange(
    result: { updated: boolean; warnings: string[] }, name: string, send: () => Promise<unknown>, forget: () => Promise<unknown>,
    work: CoreSyncWrittenWork,
  ): Promise<void> {
    await this.sendOrRefuse(result, name, send, forget, () => Promise.resolve(work));
  }

  /**
   * Warns that a change is dropped, and keeps what the user has written in it. To be called before it is deleted, by all that don't send
   * it with `sendChange`.
   *
   * @param reason An error, or its message.
   */
  protected async keepRefusedWork(warnings: string[], name: string, reason: unknown, { siteId, texts, folders }: CoreSyncWrittenWork): Promise<void> {
    await CoreRefusedWork.keep(this.getOfflineDataDeletedWarning(name, reason), texts, siteId, folders);
    this.addOfflineDataDeletedWarning(warnings, name, reason);
  }

  /** Waits for all changes of an item. When some don't arrive, the user still learns what was dropped of the others. */
  protected async waitForChanges(id: ItemId, { warnings }: { warnings: string[] }, changes: Promise<unknown>[], siteId: string): Promise<void> {
    try {
      await CoreUtils.allPromises(changes);
    } catch (error) {
      await this.keepSyncWarnings(id, warnings, siteId);
      throw error;
    }
  }

  getOngoingSync(id: ItemId, siteId = CoreSites.getCurrentSiteId()): Promise<T> | undefined {
    return this.syncPromises[siteId]?.[this.getUniqueSyncId(id)];
  }

  isSyncing(id: ItemId, siteId?: string): boolean {
    return !!this.getOngoingSync(id, siteId);
  }

  /** Waits until nothing synchronises the item. Answers nothing when the sync fails. */
  async waitForSync(id: ItemId, siteId?: string): Promise<T | undefined> {
    return this.getOngoingSync(id, siteId)?.catch(() => undefined);
  }

  /** When the item was last synchronised, in milliseconds; 0 for never. */
  async getSyncTime(id: ItemId, siteId?: string): Promise<number> {
    const record = await CoreSync.getSyncRecord(this.component, id, siteId).catch(() => undefined);
    return record?.time ?? 0;
  }

  async setSyncTime(id: ItemId, siteId?: string, time = Date.now()): Promise<void> {
    await CoreSync.insertOrUpdateSyncRecord(this.component, id, { time }, siteId);
  }

  async isSyncNeeded(id: ItemId, siteId?: string): Promise<boolean> {
    const time = await this.getSyncTime(id, siteId);
    const now = Date.now();
    return time <= now - this.syncInterval || time > now; // whose clock was set back must not wait until then
  }

  /** Keeps what an automatic sync has to say until the user opens the item: work that was dropped must not go in silence. */
  async keepSyncWarnings(id: ItemId, warnings: string[], siteId?: string): Promise<void> {
    if (!warnings.length) return;
    await this.changeWarnings(async () => {
      const earlier = await this.getSyncWarnings(id, siteId);
      await this.setSyncWarnings(id, [...new Set([...earlier, ...warnings])], siteId);
    });
  }

  /** Tells the user, once, what automatic syncs had to say of an item. Answers whether there was anything. */
  async showSyncWarnings(id: ItemId, siteId = CoreSites.getCurrentSiteId()): Promise<boolean> {
    let hasWarnings = false;
    await this.changeWarnings(async () => {
      const warnings = await this.getSyncWarnings(id, siteId);
      hasWarnings = warnings.length > 0;
      if (!hasWarnings) return;
      void CoreRefusedWork.showWarnings(warnings, siteId);
      await this.setSyncWarnings(id, [], siteId);
    });
    return hasWarnings;
  }

  /** Warnings that automatic syncs have left for the user. */
  async getSyncWarnings(id: ItemId, siteId?: string): Promise<string[]> {
    const record = await CoreSync.getSyncRecord(this.component, id, siteId).catch(() => undefined);
    const warnings: unknown = CoreTextUtils.parseJSON(record?.warnings ?? '[]', []);
    return Array.isArray(warnings) ? warnings as string[] : [];
  }

  async setSyncWarnings(id: ItemId, warnings: string[] = [], siteId?: string): Promise<void> {
    await CoreSync.insertOrUpdateSyncRecord(this.component, id, { warnings: JSON.stringify(warnings) }, siteId);
  }

  /** @param getWork Asked only when the site refuses the change. */
  private async sendOrRefuse(
    result: { updated: boolean; warnings: string[] }, name: string, send: () => Promise<unknown>, forget: () => Promise<unknown>,
    getWork: () => Promise<CoreSyncWrittenWork>,
  ): Promise<void> {
    try {
      await send();
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) throw error;
      await this.keepRefusedWork(result.warnings, name, error, await getWork());
    }
    result.updated = true;
    await forget();
  }

  private async join(sync: Promise<T>): Promise<T> {
    const result = await sync;
    await CoreUtils.nextTick(); // the other one keeps the warnings now
    return typeof result === 'object' && result && 'warnings' in result ? { ...result, warnings: [] } : result;
  }

  private changeWarnings(change: () => Promise<void>): Promise<void> {
    this.lastWarningsChange = this.lastWarningsChange.then(change, change);
    return this.lastWarningsChange;
  }

  async getReadableSyncTime(id: ItemId, siteId?: string): Promise<string> {
    return this.getReadableTimeFromTimestamp(await this.getSyncTime(id, siteId));
  }

  /** @param timestamp In milliseconds. */
  getReadableTimeFromTimestamp(timestamp?: number): string {
    return timestamp ? CoreTimeUtils.userDate(timestamp) : Translate.instant('core.never');
  }

  /** Tells that changes made offline were dropped because the site has moved on. */
  getOfflineDataDeletedWarning(name: string, error: unknown): string {
    return Translate.instant('core.warningofflinedatadeleted', {
      component: this.componentTranslate,
      name,
      error: GONE_CODES.includes(getErrorCode(error) ?? '')
        ? Translate.instant('core.warningofflinedatadeletedgone') : CoreTextUtils.getErrorMessageFromError(error),
    });
  }

  addOfflineDataDeletedWarning(warnings: string[], name: string, error: unknown): void {
    const warning = this.getOfflineDataDeletedWarning(name, error);
    if (!warnings.includes(warning)) warnings.push(warning);
  }

  /** Runs a function for the given site, or for all sites that are logged in. */
  async syncOnSites(description: string, syncFunction: (siteId: string) => Promise<unknown>, siteId?: string): Promise<void> {
    if (!CoreNetwork.isOnline()) {
      const message = `Cannot sync '${description}' because device is offline.`;
      this.logger.debug(message);
      throw new CoreError(message);
    }

    this.logger.debug(`Try to sync '${description}' in ${siteId ? `site '${siteId}'` : 'all sites'}.`);
    const siteIds = siteId ? [siteId] : await CoreSites.getLoggedInSitesIds();
    await Promise.all(siteIds.map((id) => syncFunction(id)));
  }
}

/** What the user keeps of a row. */
export async function describeWork<R extends object>(table: CoreSyncTable<R>, record: R, siteId: string): Promise<CoreSyncWrittenWork> {
  return { siteId, texts: await table.getTexts?.(record, siteId) ?? [], folders: await table.getFolders?.(record, siteId) };
}

/**
 * What to tell when a sync fails because the user may not enter a course or an activity now: sites say it in the words of developers, and
 * not what becomes of the work. Any other error is answered as it is.
 */
export const explainNoEntry = (error: unknown): unknown =>
  NO_ENTRY_CODES.includes(getErrorCode(error) ?? '') ? new CoreError(Translate.instant('core.workwaits')) : error;
