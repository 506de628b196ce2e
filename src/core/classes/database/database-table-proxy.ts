import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreDatabaseTable } from './database-table';
import { CoreEagerDatabaseTable } from './eager-table';
import { CoreLazyDatabaseTable } from './lazy-table';
import {
  CoreDatabaseCachingStrategy,
  type CoreDatabaseConditions,
  type CoreDatabaseConfiguration,
  type CoreDatabaseQueryOptions,
  type CoreDatabaseReducer,
  type CoreDatabaseTableListener,
  type CoreDatabaseWhere,
  type SQLiteDBRecord,
} from './types';

/**
 * One table of a database. Its owner chooses how much of it is kept in memory; by default, every call goes to the
 * database. The owner of an eager or lazy table must write to it only through this class. Methods that read one record
 * reject when there is none.
 */
export class CoreDatabaseTableProxy<
  DBRecord extends SQLiteDBRecord<DBRecord>,
  PrimaryKeyColumn extends keyof DBRecord = 'id' & keyof DBRecord,
> {
  private readonly listeners: CoreDatabaseTableListener[] = [];
  private table: CoreDatabaseTable<DBRecord>;

  constructor(
    config: CoreDatabaseConfiguration,
    private readonly database: SQLiteDB,
    private readonly tableName: string,
    primaryKeyColumns: PrimaryKeyColumn[] = ['id' as PrimaryKeyColumn],
  ) {
    const keyColumns = primaryKeyColumns.map(String);
    switch (config.cachingStrategy) {
      case CoreDatabaseCachingStrategy.Eager:
        this.table = new CoreEagerDatabaseTable(database, tableName, keyColumns);
        break;
      case CoreDatabaseCachingStrategy.Lazy:
        this.table = new CoreLazyDatabaseTable(database, tableName, keyColumns);
        break;
      default:
        this.table = new CoreDatabaseTable(database, tableName);
    }
  }

  /** Must be awaited before anything else is called. */
  initialize(): Promise<void> {
    return this.table.initialize();
  }

  /** Frees the memory, and tells everybody who uses the table. */
  async destroy(): Promise<void> {
    this.table = new CoreDatabaseTable(this.database, this.tableName);
    this.listeners.splice(0).forEach((listener) => listener.onDestroy?.());
  }

  addListener(listener: CoreDatabaseTableListener): void {
    this.listeners.push(listener);
  }

  /** All records, or those that match. */
  getMany(
    conditions?: CoreDatabaseConditions<DBRecord>,
    options?: CoreDatabaseQueryOptions<DBRecord>,
  ): Promise<DBRecord[]> {
    return this.table.getMany(conditions, options);
  }

  getManyWhere(conditions: CoreDatabaseWhere<DBRecord>): Promise<DBRecord[]> {
    return this.table.getManyWhere(conditions);
  }

  getOne(
    conditions?: CoreDatabaseConditions<DBRecord>,
    options?: CoreDatabaseQueryOptions<DBRecord>,
  ): Promise<DBRecord> {
    return this.table.getOne(conditions, options);
  }

  getOneByPrimaryKey(primaryKey: Pick<DBRecord, PrimaryKeyColumn>): Promise<DBRecord> {
    return this.table.getOneByPrimaryKey(primaryKey as Partial<DBRecord>);
  }

  /**
   * Computes one value from all records, or from those that match. Here, the text of the condition begins with WHERE.
   */
  reduce<Result>(
    reducer: CoreDatabaseReducer<DBRecord, Result>,
    conditions?: CoreDatabaseWhere<DBRecord>,
  ): Promise<Result> {
    return this.table.reduce(reducer, conditions);
  }

  hasAny(conditions?: CoreDatabaseConditions<DBRecord>): Promise<boolean> {
    return this.table.hasAny(conditions);
  }

  async isEmpty(): Promise<boolean> {
    return !(await this.table.hasAny());
  }

  /** Inserts a record; one with the same key is replaced as a whole. */
  insert(record: Omit<DBRecord, PrimaryKeyColumn> & Partial<Pick<DBRecord, PrimaryKeyColumn>>): Promise<void> {
    return this.table.insert(record as Partial<DBRecord>);
  }

  /** Sets values in all records, or in those that match. */
  update(updates: Partial<DBRecord>, conditions?: CoreDatabaseConditions<DBRecord>): Promise<void> {
    return this.table.update(updates, conditions);
  }

  updateWhere(updates: Partial<DBRecord>, conditions: CoreDatabaseWhere<DBRecord>): Promise<void> {
    return this.table.updateWhere(updates, conditions);
  }

  /** Deletes all records, or those that match. */
  delete(conditions?: CoreDatabaseConditions<DBRecord>): Promise<void> {
    return this.table.delete(conditions);
  }

  deleteByPrimaryKey(primaryKey: Pick<DBRecord, PrimaryKeyColumn>): Promise<void> {
    return this.table.delete(primaryKey as Partial<DBRecord>);
  }
}
