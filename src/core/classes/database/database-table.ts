/*
 * Builds SQL text with a parameter list for each operation on one table and hands both to the
 * database. Reading methods end in `read` and changing methods in `write`, so a subclass can
 * override these two to step in on queries and changes alike. Conditions given as an object become
 * text through `where`; conditions given as SQL are used as they are. The class keeps no records,
 * so calls need no particular order here, though subclasses may need `initialize` first.
 */
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreError } from '@/core/classes/errors/error';
import { type SQLiteDBQueryParams, whereClause } from './conditions';
import type {
  CoreDatabaseConditions,
  CoreDatabaseQueryOptions,
  CoreDatabaseReducer,
  CoreDatabaseSorting,
  CoreDatabaseWhere,
  SQLiteDBRecord,
  SQLiteDBRecordValue,
  SQLiteDBRecordValues,
} from './types';

/**
 * `write` below runs only the text and its parameters. The other fields tell an overriding class
 * what the statement does, so that it need not parse the SQL.
 */
export interface CoreDatabaseWrite extends SQLiteDBQueryParams {
  kind: 'insert' | 'update' | 'delete';
  /** The columns that an update sets. */
  columns?: string[];
}

/** A table whose every operation goes to the database. */
export class CoreDatabaseTable<DBRecord extends SQLiteDBRecord<DBRecord>> {
  constructor(
    protected readonly database: SQLiteDB,
    protected readonly name: string,
  ) {}

  async initialize(): Promise<void> {
    // Nothing to prepare.
  }

  getMany(
    conditions?: CoreDatabaseConditions<DBRecord>,
    { sorting }: CoreDatabaseQueryOptions<DBRecord> = {},
  ): Promise<DBRecord[]> {
    const { sql, params } = where(conditions);
    return this.read(`SELECT * FROM ${this.name} WHERE ${sql}${orderBy(sorting)}`, params);
  }

  getManyWhere({ sql, sqlParams }: CoreDatabaseWhere<DBRecord>): Promise<DBRecord[]> {
    return this.read(`SELECT * FROM ${this.name} WHERE ${sql}`, sqlParams);
  }

  /**
   * Sorting is applied before the limit, so it decides which of several matching records is
   * answered.
   */
  async getOne(
    conditions?: CoreDatabaseConditions<DBRecord>,
    { sorting }: CoreDatabaseQueryOptions<DBRecord> = {},
  ): Promise<DBRecord> {
    const { sql, params } = where(conditions);
    const [record] = await this.read<DBRecord>(
      `SELECT * FROM ${this.name} WHERE ${sql}${orderBy(sorting)} LIMIT 1`,
      params,
    );
    return this.found(record);
  }

  getOneByPrimaryKey(primaryKey: Partial<DBRecord>): Promise<DBRecord> {
    return this.getOne(primaryKey);
  }

  async reduce<Result>(
    reducer: CoreDatabaseReducer<DBRecord, Result>,
    conditions?: CoreDatabaseWhere<DBRecord>,
  ): Promise<Result> {
    // The condition is appended as it is, so its text must bring its own WHERE, unlike in
    // `getManyWhere` and `updateWhere`.
    const sql = `SELECT ${reducer.sql} AS result FROM ${this.name} ${conditions?.sql ?? ''}`;
    // An aggregate such as SUM gives one row even for an empty table. A reducer whose SQL is no
    // aggregate could give no row, and taking `result` from it would throw.
    const [{ result }] = await this.read<{ result: Result | null }>(sql, conditions?.sqlParams);
    // the database answers null when no record matches
    return result ?? reducer.jsInitialValue;
  }

  async hasAny(conditions?: CoreDatabaseConditions<DBRecord>): Promise<boolean> {
    const { sql, params } = where(conditions);
    return (await this.read(`SELECT 1 FROM ${this.name} WHERE ${sql} LIMIT 1`, params)).length > 0;
  }

  insert(record: Partial<DBRecord>): Promise<void> {
    return this.write({ kind: 'insert', ...this.database.getSqlInsertQuery(this.name, { ...record }) });
  }

  async updateWhere(
    updates: Partial<DBRecord>,
    { sql, sqlParams = [] }: Omit<CoreDatabaseWhere<DBRecord>, 'js'>,
  ): Promise<void> {
    // Undefined means "leave this column alone", while null stays in the list and sets the column
    // to NULL.
    const values = Object.entries<SQLiteDBRecordValue>(updates).filter(([, value]) => value !== undefined);
    // An UPDATE with nothing after SET is not valid SQL.
    if (!values.length) return;
    const columns = values.map(([column]) => column);
    // Parameters follow the order of the question marks: new values first, then those of the
    // condition. Updates `{ a: 1, b: undefined, c: null }` where `id = ?` with `[5]` give `SET a =
    // ?, c = ? WHERE id = ?` and `[1, null, 5]`.
    await this.write({
      kind: 'update',
      columns,
      sql: `UPDATE ${this.name} SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE ${sql}`,
      params: [...values.map(([, value]) => value), ...sqlParams],
    });
  }

  update(updates: Partial<DBRecord>, conditions?: CoreDatabaseConditions<DBRecord>): Promise<void> {
    const { sql, params } = where(conditions);
    return this.updateWhere(updates, { sql, sqlParams: params });
  }

  delete(conditions?: CoreDatabaseConditions<DBRecord>): Promise<void> {
    const { sql, params } = where(conditions);
    return this.write({ kind: 'delete', sql: `DELETE FROM ${this.name} WHERE ${sql}`, params });
  }

  protected read<T extends object>(sql: string, params?: SQLiteDBRecordValue[]): Promise<T[]> {
    return this.database.getRecordsSql<T>(sql, params);
  }

  protected async write({ sql, params }: CoreDatabaseWrite): Promise<void> {
    await this.database.execute(sql, params);
  }

  protected found(record: DBRecord | undefined | null): DBRecord {
    if (!record) throw new CoreError('No records found.');
    return record;
  }
}

/**
 * Callers put the text right after WHERE, so it has to be a complete expression even when there
 * are no conditions.
 */
function where(conditions?: object): SQLiteDBQueryParams {
  return whereClause(conditions as SQLiteDBRecordValues | undefined);
}

/**
 * `[{ priority: 'desc' }, { added: 'asc' }]` gives ` ORDER BY priority desc, added asc`. The
 * leading space separates it from the condition before it.
 */
function orderBy<DBRecord>(sorting?: CoreDatabaseSorting<DBRecord>): string {
  if (!sorting?.length) return '';
  return ` ORDER BY ${sorting
    .flatMap((column) => Object.entries(column))
    .map(([name, order]) => `${name} ${order}`)
    .join(', ')}`;
}
