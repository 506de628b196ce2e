/** What a column can hold. Unset values become NULL in a condition and are left out of what is written. */
export type SQLiteDBRecordValue = string | number | null | undefined;
export type SQLiteDBRecordValues = Record<string, SQLiteDBRecordValue>;
/**
 * Limits a record type to the values that a table can hold: `T extends SQLiteDBRecord<T>`. This also works with
 * interfaces.
 */
export type SQLiteDBRecord<T> = { [Column in keyof T]: SQLiteDBRecordValue };

/** How much of a table is held in memory. */
export enum CoreDatabaseCachingStrategy {
  /** The whole table, from the start. For small tables that are read on almost every screen. */
  Eager = 'eager',
  /** Records that have been read before. */
  Lazy = 'lazy',
  /** Nothing. */
  None = 'none',
}

export interface CoreDatabaseConfiguration {
  cachingStrategy?: CoreDatabaseCachingStrategy;
}

/** Columns and the values that they must all have; an unset value asks for NULL. */
export type CoreDatabaseConditions<DBRecord> = Partial<DBRecord>;

/** The first entry is the main key, as in `[{ priority: 'desc' }, { added: 'asc' }]`. */
export type CoreDatabaseSorting<DBRecord> = { [Column in keyof DBRecord]?: 'asc' | 'desc' }[];

export interface CoreDatabaseQueryOptions<DBRecord> {
  sorting?: CoreDatabaseSorting<DBRecord>;
}

/** One condition, written twice: in SQL for the database, and in JavaScript for the records in memory. */
export interface CoreDatabaseWhere<DBRecord> {
  /** Without the word WHERE, except for `reduce`. */
  sql: string;
  sqlParams?: SQLiteDBRecordValue[];
  js(record: DBRecord): boolean;
}

/**
 * A computation over many records, written twice: in SQL for the database, and in JavaScript for the records in memory.
 */
export interface CoreDatabaseReducer<DBRecord, Result> {
  /** Such as "SUM(length(data))". */
  sql: string;
  js(previousValue: Result, record: DBRecord): Result;
  jsInitialValue: Result;
}

export interface CoreDatabaseTableListener {
  onDestroy?(): void;
}
