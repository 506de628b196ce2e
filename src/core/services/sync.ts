import { Injectable } from '@angular/core';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type CoreSyncRecord, SYNC_TABLE_NAME } from './sync/schema';

type ItemId = string | number;

/** Prevents syncs of items that the user is editing, and stores when items were synced last. */
@Injectable({ providedIn: 'root' })
export class CoreSyncProvider {
  /** The operations that block an item, by site and item. */
  private readonly blocks = new Map<string, Map<string, Set<string>>>();
  /** Those of `blocks` that have held up a sync. */
  private readonly holding = new WeakSet<Set<string>>();

  constructor() {
    CoreEvents.on(CoreEvents.LOGOUT, (data) => this.clearAllBlocks(data?.siteId));
  }

  /**
   * Blocks syncs of an item, until the same operation is unblocked.
   *
   * @param component The component's name, as the pages of the feature use it.
   */
  blockOperation(component: string, id: ItemId, operation = '-', siteId = CoreSites.getCurrentSiteId()): void {
    const items = this.blocks.get(siteId) ?? new Map<string, Set<string>>();
    const item = this.getUniqueSyncBlockId(component, id);
    this.blocks.set(siteId, items.set(item, (items.get(item) ?? new Set()).add(operation)));
  }

  unblockOperation(component: string, id: ItemId, operation = '-', siteId = CoreSites.getCurrentSiteId()): void {
    const operations = this.blocks.get(siteId)?.get(this.getUniqueSyncBlockId(component, id));
    operations?.delete(operation);
    if (operations && !operations.size && this.holding.delete(operations)) CoreCronDelegate.startNetworkHandlers();
  }

  /** Does some work while the item can't be synced. */
  async whileBlocked<T>(
    component: string,
    id: ItemId,
    operation: string,
    siteId: string = CoreSites.getCurrentSiteId(),
    work: () => Promise<T>,
  ): Promise<T> {
    this.blockOperation(component, id, operation, siteId);
    try {
      return await work();
    } finally {
      this.unblockOperation(component, id, operation, siteId);
    }
  }

  /** Unblocks an item, whatever operations have blocked it. */
  clearBlocks(component: string, id: ItemId, siteId = CoreSites.getCurrentSiteId()): void {
    this.blocks.get(siteId)?.delete(this.getUniqueSyncBlockId(component, id));
  }

  /** Unblocks all items of a site, or of all sites. */
  clearAllBlocks(siteId?: string): void {
    if (siteId) this.blocks.delete(siteId);
    else this.blocks.clear();
  }

  isBlocked(component: string, id: ItemId, siteId = CoreSites.getCurrentSiteId()): boolean {
    return !!this.blocks.get(siteId)?.get(this.getUniqueSyncBlockId(component, id))?.size;
  }

  /** To be asked by a sync that begins. What is held up is sent as soon as nobody works on the item any more. */
  holdsUp(component: string, id: ItemId, siteId = CoreSites.getCurrentSiteId()): boolean {
    const operations = this.blocks.get(siteId)?.get(this.getUniqueSyncBlockId(component, id));
    if (!operations?.size) return false;
    this.holding.add(operations);
    return true;
  }

  getUniqueSyncBlockId(component: string, id: ItemId): string {
    return `${component}#${id}`;
  }

  /** Rejects when there is none. */
  async getSyncRecord(component: string, id: ItemId, siteId?: string): Promise<CoreSyncRecord> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecord(SYNC_TABLE_NAME, { component, id: String(id) });
  }

  /** Changes the given fields in an item's record. The others stay. */
  async insertOrUpdateSyncRecord(
    component: string,
    id: ItemId,
    data: Partial<Pick<CoreSyncRecord, 'time' | 'warnings'>>,
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.execute(
      `INSERT INTO ${SYNC_TABLE_NAME} (component, id, time, warnings) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE
        SET time = IFNULL(excluded.time, time), warnings = IFNULL(excluded.warnings, warnings)`,
      [component, String(id), data.time, data.warnings],
    );
  }
}

export const CoreSync = makeSingletonProxy(CoreSyncProvider);
