import { Injectable } from '@angular/core';
import { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreConstants } from '@/core/constants';
import { makeSingletonProxy, SqlEngine } from '@/core/singletons';

/** One statement or batch that has run. */
export interface CoreDbQueryLogEntry {
  sql: string;
  params?: unknown[];
  /** In milliseconds. */
  duration: number;
  dbName: string;
  error?: unknown;
}

const KEPT_QUERIES = 500;

/** Hands out the databases, one object for each name. */
@Injectable({ providedIn: 'root' })
export class CoreDbProvider {
  /** Whether databases that open from now on keep a log. It holds tokens: never in production, and only in memory. */
  loggingEnabled = CoreConstants.BUILD.isDevelopment;
  /** The last queries, for developers to look at. */
  readonly queries: CoreDbQueryLogEntry[] = [];
  private readonly databases = new Map<string, SQLiteDB>();

  getDB(name: string): SQLiteDB {
    const db = this.databases.get(name) ?? new SQLiteDB(name);
    this.databases.set(name, db);
    return db;
  }

  /** Deletes a database from the device. The next one of that name starts empty. */
  async deleteDB(name: string): Promise<void> {
    await this.databases.get(name)?.close().catch(() => undefined); // one that did not open can be deleted too
    this.databases.delete(name);
    await SqlEngine.delete(name);
  }

  logQuery(entry: CoreDbQueryLogEntry): void {
    this.queries.push(entry);
    if (this.queries.length > KEPT_QUERIES) this.queries.shift();
  }
}

export const CoreDB = makeSingletonProxy(CoreDbProvider);
