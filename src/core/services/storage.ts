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

/** The tables by database, as all storages with the same database share one. */
const tables = new WeakMap<SQLiteDB, Promise<StorageTable>>();

/** Stores values as JSON, by a key. They are in the app's database, or in that of a site. */
@Injectable({ providedIn: 'root' })
export class CoreStorageService {
  private readonly table = asyncInstance(() => this.openAppTable());
  private readonly siteStorages = new Map<string, Promise<CoreStorageService>>();

  async initializeDatabase(): Promise<void> {
    // if this fails, the defaults are answered until a later call opens the table
    await this.table.getInstance().catch(() => undefined);
  }

  /** Sets the database of this storage. */
  async initializeTable(database: SQLiteDB): Promise<void> {
    this.table.setInstance(await getTable(database));
  }

  /** Never rejects: if the value is missing or can't be read, answers the default. */
  get<T = unknown>(key: string): Promise<T | null>;
  get<T>(key: string, defaultValue: T): Promise<T>;
  get<T>(key: string, defaultValue: T | null = null): Promise<T | null> {
    return parse(this.table.getOneByPrimaryKey({ key }), defaultValue);
  }

  /** As `get`, but always reads from the database. */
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

  /** The storage of the current site. The site is found out when the storage is first used. */
  forCurrentSite(): AsyncInstance<CoreStorageService> {
    return asyncInstance(async () =>
      this.getSiteStorage(await CoreSites.getSite(await CoreSites.getStoredCurrentSiteId())),
    );
  }

  private getSiteStorage(site: CoreSite): Promise<CoreStorageService> {
    const siteId = site.getId();
    const known = this.siteStorages.get(siteId);
    if (known) return known;

    const storage = openStorage(site.getDb());
    const forget = (): void => void this.siteStorages.delete(siteId);
    this.siteStorages.set(siteId, storage);
    storage.catch(forget);
    // the same account may be added again, and then has a new database
    CoreEvents.once(CoreEvents.SITE_DELETED, forget, siteId);
    return storage;
  }

  private async openAppTable(): Promise<StorageTable> {
    // if the table is missing, reading it fails below
    await CoreApp.createTablesFromSchema(STORAGE_SCHEMA).catch(() => undefined);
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
    { cachingStrategy: CoreDatabaseCachingStrategy.Eager },
    database,
    STORAGE_TABLE_NAME,
    ['key'],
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
