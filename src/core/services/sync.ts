import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type CoreSyncRecord, SYNC_TABLE_NAME } from './sync/schema';

type ItemId = string | number;

/** Keeps syncs away from what the user is editing, and remembers when items were last synchronised. */
@Injectable({ providedIn: 'root' })
export class CoreSyncProvider {
  /** The operations that block each item of each site. */
  private readonly blocks = new Map<string, Map<string, Set<string>>>();

  constructor() {
    CoreEvents.on(CoreEvents.LOGOUT, (data) => this.clearAllBlocks(data?.siteId));
  }

  /**
   * Keeps the syncs of an item waiting until the same operation is unblocked.
   *
   * @param component The feature's component name, as its pages use it.
   */
  blockOperation(component: string, id: ItemId, operation = '-', siteId = CoreSites.getCurrentSiteId()): void {
    const items = this.blocks.get(siteId) ?? new Map<string, Set<string>>();
    const item = this.getUniqueSyncBlockId(component, id);
    this.blocks.set(siteId, items.set(item, (items.get(item) ?? new Set()).add(operation)));
  }

  unblockOperation(component: string, id: ItemId, operation = '-', siteId = CoreSites.getCurrentSiteId()): void {
    this.blocks.get(siteId)?.get(this.getUniqueSyncBlockId(component, id))?.delete(operation);
  }

  /** Unblocks all operations of an item. */
  clearBlocks(component: string, id: ItemId, siteId = CoreSites.getCurrentSiteId()): void {
    this.blocks.get(siteId)?.delete(this.getUniqueSyncBlockId(component, id));
  }

  /** Unblocks everything in a site, or in all sites. */
  clearAllBlocks(siteId?: string): void {
    if (siteId) this.blocks.delete(siteId);
    else this.blocks.clear();
  }

  isBlocked(component: string, id: ItemId, siteId = CoreSites.getCurrentSiteId()): boolean {
    return !!this.blocks.get(siteId)?.get(this.getUniqueSyncBlockId(component, id))?.size;
  }

  getUniqueSyncBlockId(component: string, id: ItemId): string {
    return `${component}#${id}`;
  }

  /** Rejects when there is none. */
  async getSyncRecord(component: string, id: ItemId, siteId?: string): Promise<CoreSyncRecord> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecord(SYNC_TABLE_NAME, { component, id: String(id) });
  }

  /** Writes the given fields of an item's record and keeps its others. */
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
