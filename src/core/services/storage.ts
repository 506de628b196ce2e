import { Injectable } from '@angular/core';
import { type AsyncInstance, asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import type { CoreSite } from '@/core/classes/site/site';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreApp } from '@/core/services/app';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type CoreStorageRecord, STORAGE_SCHEMA, STORAGE_TABLE_NAME } from './storage/schema';

type StorageTable = CoreDatabaseTableProxy<CoreStorageRecord, 'key'>;

/** All storages on one database share its table. */
const tables = new WeakMap<SQLiteDB, Promise<StorageTable>>();

/** Values of any JSON shape under text keys: in the app's database, or in that of a site. */
@Injectable({ providedIn: 'root' })
export class CoreStorageService {
  private readonly table = asyncInstance(() => this.openAppTable());
  private readonly siteStorages = new Map<string, Promise<CoreStorageService>>();

  async initializeDatabase(): Promise<void> {
    await this.table.getInstance().catch(() => undefined); // until a later call opens it, reading gives defaults
  }

  /** Makes this a storage of the given database. */
  async initializeTable(database: SQLiteDB): Promise<void> {
    this.table.setInstance(await getTable(database));
  }

  /** Never rejects: the default stands for what is missing or cannot be read. */
  get<T = unknown>(key: string): Promise<T | null>;
  get<T>(key: string, defaultValue: T): Promise<T>;
  get<T>(key: string, defaultValue: T | null = null): Promise<T | null> {
    return parse(this.table.getOneByPrimaryKey({ key }), defaultValue);
  }

  /** As `get`, but asks the app's database itself. */
  getFromDB<T = unknown>(key: string): Promise<T | null>;
  getFromDB<T>(key: string, defaultValue: T): Promise<T>;
  getFromDB<T>(key: string, defaultValue: T | null = null): Promise<T | null> {
    return parse(CoreApp.getDB().getRecord<CoreStorageRecord>(STORAGE_TABLE_NAME, { key }), defaultValue);
  }

  async set(key: string, value: unknown): Promise<void> {
    await this.table.insert({ key, value: JSON.stringify(value ?? null) });
  }

  has(key: string): Promise<boolean> {
    return this.table.hasAny({ key });
  }

  async remove(key: string): Promise<void> {
    await this.table.deleteByPrimaryKey({ key });
  }

  forSite(site: CoreSite): AsyncInstance<CoreStorageService> {
    return asyncInstance(() => this.getSiteStorage(site));
  }

  /** The storage of the site that is current when the holder is first used. */
  forCurrentSite(): AsyncInstance<CoreStorageService> {
    return asyncInstance(async () => this.getSiteStorage(await CoreSites.getSite(await CoreSites.getStoredCurrentSiteId())));
  }

  private getSiteStorage(site: CoreSite): Promise<CoreStorageService> {
    const siteId = site.getId();
    const known = this.siteStorages.get(siteId);
    if (known) return known;

    const storage = openStorage(site.getDb());
    const forget = (): void => void this.siteStorages.delete(siteId);
    this.siteStorages.set(siteId, storage);
    storage.catch(forget);
    CoreEvents.once(CoreEvents.SITE_DELETED, forget, siteId); // the same account may be added again, with a new database
    return storage;
  }

  private async openAppTable(): Promise<StorageTable> {
    await CoreApp.createTablesFromSchema(STORAGE_SCHEMA).catch(() => undefined); // a table that is missing shows below
    return getTable(CoreApp.getDB());
  }
}

async function openStorage(database: SQLiteDB): Promise<CoreStorageService> {
  const storage = new CoreStorageService();
  await storage.initializeTable(database);
  return storage;
}

function getTable(database: SQLiteDB): Promise<StorageTable> {
  let table = tables.get(database);
  if (!table) {
    table = openTable(database);
    tables.set(database, table);
    table.catch(() => tables.delete(database)); // the next call tries again
  }
  return table;
}

async function openTable(database: SQLiteDB): Promise<StorageTable> {
  const table: StorageTable = new CoreDatabaseTableProxy(
    { cachingStrategy: CoreDatabaseCachingStrategy.Eager }, database, STORAGE_TABLE_NAME, ['key'],
  );
  await table.initialize();
  return table;
}

async function parse<T>(record: Promise<CoreStorageRecord>, defaultValue: T): Promise<T> {
  try {
    return JSON.parse((await record).value) as T;
  } catch {
    return defaultValue;
  }
}

export const CoreStorage = makeSingletonProxy(CoreStorageService);
