import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { GONE_CODES, NO_ENTRY_CODES } from '@/protocol';
import { untilArrived } from './arrived';
import type { SQLiteDBRecordValues } from './database/types';
import { CoreError } from './errors/error';
import { CoreSyncBlockedError } from './errors/sync-blocked-error';

type ItemId = string | number;

/**
 * A table in which changes wait. It tells which texts and files of a row are kept for the user when the site refuses
 * it.
 */
export interface CoreSyncTable<R extends object = object> {
  table: string;
  /** The texts that the user has written or chosen, as plain text or HTML. Other values are ignored. */
  getTexts?(record: R, siteId: string): readonly unknown[] | Promise<readonly unknown[]>;
  /** The folders with the files that belong to the row. */
  getFolders?(record: R, siteId: string): Promise<string[]>;
}

/** A change that waits as a row of a table in the site's database. */
export interface CoreSyncStoredChange<R extends object = object> extends CoreSyncTable<R> {
  siteId: string;
  /** The columns and values that identify the row. */
  key: SQLiteDBRecordValues;
}

/** The texts and files of a refused change, which are kept for the user. */
export interface CoreSyncWrittenWork {
  siteId: string;
  texts: readonly unknown[];
  folders?: string[];
}

/** How many changes of one item are sent in one sync, when the user goes on changing it meanwhile. */
const MAX_NEWER_CHANGES = 5;

/** Base of every sync service. `T` is the result of syncing one item. */
export class CoreSyncBaseProvider<T = void> {
  /** Time after which an item has to be synced again, in milliseconds. */
  syncInterval = 300000;

  /**
   * Whether the site may get the same work twice without harm. Otherwise, the first sync waits until what an earlier run
   * of the app was sending has arrived.
   */
  protected readonly canSendTwice: boolean = false;
  /** Key of the feature's name in texts for the user. */
  protected componentTranslatableString = 'generic component';
  /** The syncs that are running, by site and item. */
  protected syncPromises: Record<string, Record<string, Promise<T>>> = {};
  protected logger: CoreLogger;
  private translatedComponent?: string;
  /** Warnings are stored and read one after the other, so that none of them is lost or shown twice. */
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

  /** Registers a running sync, and answers its result. */
  async addOngoingSync(id: ItemId, promise: Promise<T>, siteId = CoreSites.getCurrentSiteId()): Promise<T> {
    if (!siteId) throw new CoreError('CoreSyncBaseProvider: Site ID not supplied');

    const syncs = (this.syncPromises[siteId] ??= {});
    const uniqueId = this.getUniqueSyncId(id);
    const sync = promise.finally(() => {
      if (syncs[uniqueId] === sync) delete syncs[uniqueId];
    });
    syncs[uniqueId] = sync;
    return sync;
  }

  /**
   * Syncs an item. When the item is being synced already, the caller gets the result of that sync, but without its
   * warnings: these are shown or stored by whoever has started it. So pages also look for stored warnings after their
   * own sync.
   *
   * @param blockComponent Name under which pages block the item while the user works on it. If it is blocked, this
   * rejects.
   */
  protected async startSync(id: ItemId, siteId: string, sync: () => Promise<T>, blockComponent?: string): Promise<T> {
    const ongoing = this.getOngoingSync(id, siteId);
    if (ongoing) return this.join(ongoing);

    if (blockComponent && CoreSync.holdsUp(blockComponent, id, siteId)) {
      this.logger.debug(`Cannot sync ${id} because it is blocked.`);
      throw new CoreSyncBlockedError(Translate.instant('core.errorsyncblocked', { $a: this.componentTranslate }));
    }
    this.logger.debug(`Try to sync ${id}`);
    return this.addOngoingSync(
      id,
      (!this.canSendTwice && CoreOutbox.hasRestored(siteId) ? untilArrived() : Promise.resolve())
        .then(sync)
        .catch((error: unknown) => {
          throw explainNoEntry(error);
        }),
      siteId,
    );
  }

  /**
   * Sends a change that waits as a row of a table. All sync services should use this: it makes sure that an older
   * change never replaces a newer one, and that nothing is deleted before it was sent, whatever the user does
   * meanwhile. The row is read right before it is sent, and is only deleted if it has not changed since. If it has, the
   * new content is sent next. Everything else is as in `sendChange`.
   *
   * @param send Sends the row with its current content.
   * @returns Whether nothing waits any more, so that the files of the change can be deleted, too.
   */
  protected async sendStoredChange<R extends object>(
    result: { updated: boolean; warnings: string[] },
    name: string,
    change: CoreSyncStoredChange<R>,
    send: (record: R) => Promise<unknown>,
  ): Promise<boolean> {
    const { siteId, table, key } = change;
    const db = await CoreSites.getSiteDb(siteId);
    for (let attempt = 0; attempt < MAX_NEWER_CHANGES; attempt++) {
      const [record] = await db.getRecords<R>(table, key);
      // the user has deleted the change
      if (!record) return true;

      let isForgotten = false;
      await this.sendOrRefuse(
        result,
        name,
        () => send({ ...record }),
        async () => {
          // what is known about its sending can change meanwhile, as when something equal arrives
          const content = Object.entries(record).filter(([column]) => column !== 'sent');
          isForgotten = (await db.deleteRecords(table, Object.fromEntries(content))) > 0;
        },
        () => describeWork(change, record, siteId),
      );
      if (isForgotten) return true;
    }
    // the user goes on changing the item, and the next sync sends the last change
    return false;
  }

  /**
   * Sends a change that was made offline. When the site has taken or refused it, it is deleted from the device; if it
   * was refused, there is a warning. A change that has not arrived waits for the next sync, and this rejects.
   *
   * For changes that consist of several rows. Read the rows in `send`, and delete only those that were sent, as the
   * user may have changed something meanwhile.
   *
   * @param name The name of the changed item, for the warning.
   */
  protected async sendChange(
    result: { updated: boolean; warnings: string[] },
    name: string,
    send: () => Promise<unknown>,
    forget: () => Promise<unknown>,
    work: CoreSyncWrittenWork,
  ): Promise<void> {
    await this.sendOrRefuse(result, name, send, forget, () => Promise.resolve(work));
  }

  /**
   * Adds a warning that a change was refused, and keeps the texts and files of the user. Must be called before the
   * change is deleted, unless it is sent with `sendChange`, which does this itself.
   *
   * @param reason An error, or the message of one.
   */
  protected async keepRefusedWork(
    warnings: string[],
    name: string,
    reason: unknown,
    { siteId, texts, folders }: CoreSyncWrittenWork,
  ): Promise<void> {
    await CoreRefusedWork.keep(this.getOfflineDataDeletedWarning(name, reason), texts, siteId, folders);
    this.addOfflineDataDeletedWarning(warnings, name, reason);
  }

  /** The same for a part that the site no longer wants, after it has taken the rest. */
  protected async keepRefusedPart(
    warnings: string[],
    name: string,
    { siteId, texts, folders }: CoreSyncWrittenWork,
  ): Promise<void> {
    const component = this.componentTranslate;
    const warning = Translate.instant('core.warningofflinepartdeleted', { component, name });
    await CoreRefusedWork.keep(warning, texts, siteId, folders);
    if (!warnings.includes(warning)) warnings.push(warning);
  }

  /**
   * Waits for all changes of an item. If some of them don't arrive, the warnings about the others are stored, so that
   * the user still gets them.
   */
  protected async waitForChanges(
    id: ItemId,
    { warnings }: { warnings: string[] },
    changes: Promise<unknown>[],
    siteId: string,
  ): Promise<void> {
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

  /** Waits until the item is not being synced any more. Answers nothing when that sync fails. */
  async waitForSync(id: ItemId, siteId?: string): Promise<T | undefined> {
    return this.getOngoingSync(id, siteId)?.catch(() => undefined);
  }

  /** When the item was synced last, in milliseconds; 0 for never. */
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
    // A time in the future means that the device's clock was set back. The item must not wait until then.
    return time <= now - this.syncInterval || time > now;
  }

  /**
   * Stores the warnings of an automatic sync until the user opens the item. If he doesn't or can't, he gets them at a
   * later start of the app. Otherwise, he would not notice that the site has refused some work.
   */
  async keepSyncWarnings(id: ItemId, warnings: string[], siteId?: string): Promise<void> {
    if (!warnings.length) return;
    await this.changeWarnings(async () => {
      const earlier = await this.getSyncWarnings(id, siteId);
      await this.setSyncWarnings(id, [...new Set([...earlier, ...warnings])], siteId);
    });
  }

  /** Shows the stored warnings of an item once. Answers whether there were any. */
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

  /** The warnings of automatic syncs that the user has not seen yet. */
  async getSyncWarnings(id: ItemId, siteId?: string): Promise<string[]> {
    const record = await CoreSync.getSyncRecord(this.component, id, siteId).catch(() => undefined);
    const warnings: unknown = CoreTextUtils.parseJSON(record?.warnings ?? '[]', []);
    return Array.isArray(warnings) ? (warnings as string[]) : [];
  }

  async setSyncWarnings(id: ItemId, warnings: string[] = [], siteId?: string): Promise<void> {
    await CoreSync.insertOrUpdateSyncRecord(this.component, id, { warnings: JSON.stringify(warnings) }, siteId);
  }

  /** @param getWork Only called when the site refuses the change. */
  private async sendOrRefuse(
    result: { updated: boolean; warnings: string[] },
    name: string,
    send: () => Promise<unknown>,
    forget: () => Promise<unknown>,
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
    // the caller that has started the sync stores its warnings now
    await CoreUtils.nextTick();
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

  /** The warning that offline changes were deleted, because the site has refused them. */
  getOfflineDataDeletedWarning(name: string, error: unknown): string {
    return Translate.instant('core.warningofflinedatadeleted', {
      component: this.componentTranslate,
      name,
      error: isGone(error)
        ? Translate.instant('core.warningofflinedatadeletedgone')
        : CoreTextUtils.getErrorMessageFromError(error),
    });
  }

  addOfflineDataDeletedWarning(warnings: string[], name: string, error: unknown): void {
    const warning = this.getOfflineDataDeletedWarning(name, error);
    if (!warnings.includes(warning)) warnings.push(warning);
  }

  /** Runs a function for one site or, without a site, for all accounts that are logged in. */
  async syncOnSites(
    description: string,
    syncFunction: (siteId: string) => Promise<unknown>,
    siteId?: string,
  ): Promise<void> {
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

/** The texts and files of a row that are kept for the user. */
export async function describeWork<R extends object>(
  table: CoreSyncTable<R>,
  record: R,
  siteId: string,
): Promise<CoreSyncWrittenWork> {
  return {
    siteId,
    texts: (await table.getTexts?.(record, siteId)) ?? [],
    folders: await table.getFolders?.(record, siteId),
  };
}

/**
 * A better error for a sync that fails because the user may not enter a course or an activity at the moment. The site's
 * own message is written for developers, and doesn't say what happens to the work. Any other error is answered
 * unchanged.
 */
export const explainNoEntry = (error: unknown): unknown =>
  NO_ENTRY_CODES.includes(getErrorCode(error) ?? '') ? new CoreError(Translate.instant('core.workwaits')) : error;

/** Whether the site says that something doesn't exist, or not any more. */
export const isGone = (error: unknown): boolean => GONE_CODES.includes(getErrorCode(error) ?? '');
