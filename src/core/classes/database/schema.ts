import { InjectionToken } from '@angular/core';
import type { SQLiteDB } from '@/core/classes/sqlitedb';

export interface SQLiteDBColumnSchema {
  name: string;
  type?: 'INTEGER' | 'REAL' | 'TEXT' | 'BLOB';
  primaryKey?: boolean;
  /** Only allowed together with `primaryKey`. */
  autoIncrement?: boolean;
  notNull?: boolean;
  unique?: boolean;
  /** An SQL expression. */
  check?: string;
  /** An SQL literal, so a text needs its own quotes. */
  default?: string | number;
}

export interface SQLiteDBForeignKeySchema {
  columns: string[];
  table: string;
  foreignColumns?: string[];
  /** Such as "ON DELETE CASCADE". */
  actions?: string;
}

/** A table has either one column that is marked as primary key, or a list of `primaryKeys`. */
export interface SQLiteDBTableSchema {
  name: string;
  columns: SQLiteDBColumnSchema[];
  primaryKeys?: string[];
  uniqueKeys?: string[][];
  foreignKeys?: SQLiteDBForeignKeySchema[];
  /** An SQL expression. */
  tableCheck?: string;
}

/**
 * Tables of one owner in the app's database. An existing table is never altered: raise `version` and change it in
 * `migrate`.
 */
export interface CoreAppSchema {
  /** Unique; by convention the class name of the service that owns the tables. */
  name: string;
  version: number;
  tables?: SQLiteDBTableSchema[];
  /** Runs once, in a database that has never had this schema. */
  install?(db: SQLiteDB): Promise<void> | void;
  /** Runs in a database that has an older version of this schema. */
  migrate?(db: SQLiteDB, oldVersion: number): Promise<void> | void;
}

/**
 * Tables of one owner in the database of every site. When a column is added, raise `version`: existing tables get the
 * column with its default or, without one, empty. All other changes are made in `migrate`, which runs before that.
 */
export interface CoreSiteSchema {
  /** Unique; by convention the class name of the service that owns the tables. */
  name: string;
  version: number;
  /** Names of the tables that are emptied when the user deletes the data of a site. */
  canBeCleared?: string[];
  /** Names of the tables in which work waits until the site has it. */
  unsent?: string[];
  tables?: SQLiteDBTableSchema[];
  /** The only site that has these tables. */
  siteId?: string;
  /** Runs once, in a database that has never had this schema. */
  install?(db: SQLiteDB, siteId: string): Promise<void> | void;
  /** Runs in a database that has an older version of this schema. */
  migrate?(db: SQLiteDB, oldVersion: number, siteId: string): Promise<void> | void;
}

/** Every feature provides its list of site schemas here (`multi: true`). */
export const CORE_SITE_SCHEMAS = new InjectionToken<CoreSiteSchema[][]>('CORE_SITE_SCHEMAS');
