import { Injectable } from '@angular/core';
import { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreConstants } from '@/core/constants';
import { makeSingletonProxy, SqlEngine } from '@/core/singletons';

/** A statement or batch that was run. */
export interface CoreDbQueryLogEntry {
  sql: string;
  params?: unknown[];
  /** In milliseconds. */
  duration: number;
  dbName: string;
  error?: unknown;
}

const KEPT_QUERIES = 500;

/** Opens databases. For each name, there is only one object. */
@Injectable({ providedIn: 'root' })
export class CoreDbProvider {
  /**
   * Whether databases that are opened from now on write a log. It is only kept in memory and never in production, as it
   * may contain tokens.
   */
  loggingEnabled = CoreConstants.BUILD.isDevelopment;
  /** The latest statements, for developers. */
  readonly queries: CoreDbQueryLogEntry[] = [];
  private readonly databases = new Map<string, SQLiteDB>();

  getDB(name: string): SQLiteDB {
    const db = this.databases.get(name) ?? new SQLiteDB(name);
    this.databases.set(name, db);
    return db;
  }

  /** Deletes a database from the device. If it is opened again, it is empty. */
  async deleteDB(name: string): Promise<void> {
    // a database that could not be opened can still be deleted
    await this.databases
      .get(name)
      ?.close()
      .catch(() => undefined);
    this.databases.delete(name);
    await SqlEngine.delete(name);
  }

  logQuery(entry: CoreDbQueryLogEntry): void {
    this.queries.push(entry);
    if (this.queries.length > KEPT_QUERIES) this.queries.shift();
  }
}

export const CoreDB = makeSingletonProxy(CoreDbProvider);
