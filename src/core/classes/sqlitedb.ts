import { inOrEqual, type SQLiteDBQueryParams, whereClause, whereClauseList } from './database/conditions';
import { type SQLiteDBBatchStatement, SQLiteDBConnection, type SQLiteDBResult } from './database/connection';
import { columnSql, createTableSql } from './database/create-table-sql';
import type { SQLiteDBColumnSchema, SQLiteDBForeignKeySchema, SQLiteDBTableSchema } from './database/schema';
import { SQLiteDBTableKeys } from './database/table-keys';
import type { SQLiteDBRecord, SQLiteDBRecordValue, SQLiteDBRecordValues } from './database/types';
import { CoreError } from './errors/error';

export type { SQLiteDBQueryParams } from './database/conditions';
export type { SQLiteDBBatchStatement, SQLiteDBResult } from './database/connection';
export type { SQLiteDBRecord, SQLiteDBRecordValue, SQLiteDBRecordValues } from './database/types';

const COLUMNS = `
  SELECT tables.name AS tableName, info.name AS columnName FROM sqlite_master tables, pragma_table_info(tables.name) info
  WHERE tables.type = 'table'
`;

/**
 * An SQL database and its records. Conditions are objects with columns and values, all of which must match. Parameters
 * named "select" are conditions in SQL without the word WHERE. Methods that read one record reject when there is none.
 */
export class SQLiteDB extends SQLiteDBConnection {
  private readonly keys = new SQLiteDBTableKeys((sql) => this.getRecordsSql(sql));

  /**
   * The condition that a column has one of the given values, without the column's name.
   *
   * @param onEmptyOrNull The value that an empty list stands for, or null for NULL. Without it, an empty list gives no
   * condition.
   */
  static getInOrEqual(
    values: SQLiteDBRecordValue | SQLiteDBRecordValue[],
    equal = true,
    onEmptyOrNull?: SQLiteDBRecordValue,
  ): SQLiteDBQueryParams {
    return inOrEqual(values, equal, onEmptyOrNull);
  }

  // Tables.

  buildCreateTableSql(
    name: string,
    columns: SQLiteDBColumnSchema[],
    primaryKeys?: string[],
    uniqueKeys?: string[][],
    foreignKeys?: SQLiteDBForeignKeySchema[],
    tableCheck?: string,
  ): string {
    return createTableSql({ name, columns, primaryKeys, uniqueKeys, foreignKeys, tableCheck });
  }

  async createTable(...definition: Parameters<SQLiteDB['buildCreateTableSql']>): Promise<void> {
    await this.execute(this.buildCreateTableSql(...definition));
  }

  async createTableFromSchema(table: SQLiteDBTableSchema): Promise<void> {
    await this.execute(createTableSql(table));
  }

  async createTablesFromSchema(tables: SQLiteDBTableSchema[]): Promise<void> {
    await this.executeBatch(tables.map((table) => [createTableSql(table)]));
  }

  /**
   * Creates the tables that don't exist, and adds the columns that the others don't have yet. New columns can't be part
   * of a key, and must allow empty values or have a default.
   */
  async updateTables(tables: SQLiteDBTableSchema[]): Promise<void> {
    const existing = new Map<string, string[]>();
    for (const { tableName, columnName } of await this.getRecordsSql<{ tableName: string; columnName: string }>(
      COLUMNS,
    ))
      existing.set(tableName, [...(existing.get(tableName) ?? []), columnName]);
    const statements = tables.flatMap((table): SQLiteDBBatchStatement[] => {
      const known = existing.get(table.name);
      if (!known) return [[createTableSql(table)]];
      return table.columns
        .filter(({ name }) => !known.includes(name))
        .map((column) => [`ALTER TABLE ${table.name} ADD COLUMN ${columnSql(column)}`]);
    });
    // one transaction, as each takes a while, and a new account needs more than a hundred tables
    await this.executeBatch(statements);
  }

  async dropTable(table: string): Promise<void> {
    await this.execute(`DROP TABLE IF EXISTS ${table}`);
  }

  /** The columns of a table's keys. For a second unique key, this also has the key's name. */
  getKeyColumns(table: string): Promise<string[]> {
    return this.keys.getColumns(table);
  }

  override execute(sql: string, params?: SQLiteDBRecordValue[]): Promise<SQLiteDBResult> {
    this.keys.notice(sql);
    return super.execute(sql, params);
  }

  override executeBatch(statements: SQLiteDBBatchStatement[]): Promise<void> {
    for (const [sql] of statements) this.keys.notice(sql);
    return super.executeBatch(statements);
  }

  /** Adds a column unless it exists. */
  async addColumn(table: string, column: string, type: string, extra = ''): Promise<void> {
    try {
      await this.execute(`ALTER TABLE ${table} ADD COLUMN ${column} ${type} ${extra}`);
    } catch (error) {
      const { code, message } = error as { code: number; message: string };
      if (code !== 5 || !message.includes('duplicate column name')) throw error;
    }
  }

  /** Rejects when there is no such table. */
  async tableExists(table: string): Promise<void> {
    await this.recordExists('sqlite_master', { type: 'table', tbl_name: table });
  }

  /** Copies the records of an old table, if it exists, into a new one, and deletes the old table. */
  async migrateTable<Old extends object, New extends SQLiteDBRecord<New>>(
    oldTable: string,
    newTable: string,
    mapRecord?: (record: Old) => New,
  ): Promise<void> {
    try {
      await this.tableExists(oldTable);
    } catch {
      // there is no old table, so there is nothing to copy
      return;
    }
    if (mapRecord) {
      await this.insertRecords(newTable, (await this.getAllRecords<Old>(oldTable)).map(mapRecord));
    } else {
      await this.insertRecordsFrom(newTable, oldTable);
    }
    // the records are copied already, so an old table that can't be deleted does no harm
    await this.dropTable(oldTable).catch(() => undefined);
  }

  // Reading.

  getRecord<T extends object>(table: string, conditions: SQLiteDBRecordValues, fields = '*'): Promise<T> {
    const { sql, params } = whereClause(conditions);
    return this.getRecordSelect(table, sql, params, fields);
  }

  getRecordSelect<T extends object>(
    table: string,
    select = '',
    params: SQLiteDBRecordValue[] = [],
    fields = '*',
  ): Promise<T> {
    return this.getRecordSql(selectSql(fields, table, select), params);
  }

  async getRecordSql<T extends object>(sql: string, params?: SQLiteDBRecordValue[]): Promise<T> {
    const [record] = await this.getRecordsSql<T>(sql, params, 0, 1);
    if (!record) throw new CoreError('No records found.');
    return record;
  }

  getRecords<T extends object>(
    table: string,
    conditions?: SQLiteDBRecordValues,
    sort = '',
    fields = '*',
    limitFrom = 0,
    limitNum = 0,
  ): Promise<T[]> {
    const { sql, params } = whereClause(conditions);
    return this.getRecordsSelect(table, sql, params, sort, fields, limitFrom, limitNum);
  }

  /** The records whose field has one of the given values. */
  getRecordsList<T extends object>(
    table: string,
    field: string,
    values: SQLiteDBRecordValue[],
    sort = '',
    fields = '*',
    limitFrom = 0,
    limitNum = 0,
  ): Promise<T[]> {
    const { sql, params } = whereClauseList(field, values);
    return this.getRecordsSelect(table, sql, params, sort, fields, limitFrom, limitNum);
  }

  getRecordsSelect<T extends object>(
    table: string,
    select = '',
    params: SQLiteDBRecordValue[] = [],
    sort = '',
    fields = '*',
    limitFrom = 0,
    limitNum = 0,
  ): Promise<T[]> {
    return this.getRecordsSql(
      selectSql(fields, table, select) + (sort && ` ORDER BY ${sort}`),
      params,
      limitFrom,
      limitNum,
    );
  }

  async getRecordsSql<T extends object>(
    sql: string,
    params?: SQLiteDBRecordValue[],
    limitFrom?: number,
    limitNum?: number,
  ): Promise<T[]> {
    const [offset, count] = this.normaliseLimitFromNum(limitFrom, limitNum);
    // in SQL, a limit of -1 means all other records
    const limit = offset || count ? ` LIMIT ${offset}, ${count || -1}` : '';
    const { rows } = await this.execute(sql + limit, params);
    return Array.from({ length: rows.length }, (_, index) => rows.item(index) as T);
  }

  getAllRecords<T extends object>(table: string): Promise<T[]> {
    return this.getRecords(table);
  }

  getField<T = SQLiteDBRecordValue>(table: string, field: string, conditions: SQLiteDBRecordValues): Promise<T> {
    const { sql, params } = whereClause(conditions);
    return this.getFieldSelect(table, field, sql, params);
  }

  getFieldSelect<T = SQLiteDBRecordValue>(
    table: string,
    field: string,
    select = '',
    params?: SQLiteDBRecordValue[],
  ): Promise<T> {
    return this.getFieldSql(selectSql(field, table, select), params);
  }

  /** The value of the first column of the first record. */
  async getFieldSql<T = SQLiteDBRecordValue>(sql: string, params?: SQLiteDBRecordValue[]): Promise<T> {
    return Object.values(await this.getRecordSql(sql, params))[0] as T;
  }

  countRecords(table: string, conditions?: SQLiteDBRecordValues): Promise<number> {
    const { sql, params } = whereClause(conditions);
    return this.countRecordsSelect(table, sql, params);
  }

  countRecordsSelect(
    table: string,
    select = '',
    params?: SQLiteDBRecordValue[],
    countItem = "COUNT('x')",
  ): Promise<number> {
    return this.countRecordsSql(selectSql(countItem, table, select), params);
  }

  async countRecordsSql(sql: string, params?: SQLiteDBRecordValue[]): Promise<number> {
    const count = await this.getFieldSql(sql, params);
    return typeof count === 'number' && count > 0 ? count : 0;
  }

  /** Rejects when no record matches, as the next two methods do. */
  async recordExists(table: string, conditions: SQLiteDBRecordValues): Promise<void> {
    await this.getRecord(table, conditions, '1');
  }

  async recordExistsSelect(table: string, select = '', params: SQLiteDBRecordValue[] = []): Promise<void> {
    await this.getRecordSelect(table, select, params, '1');
  }

  async recordExistsSql(sql: string, params?: SQLiteDBRecordValue[]): Promise<void> {
    await this.getRecordSql(sql, params);
  }

  // Writing.

  /** Inserts a record; one with the same key is replaced as a whole. Answers the row's id. */
  async insertRecord<T extends SQLiteDBRecord<T>>(table: string, data: T): Promise<number | undefined> {
    const { sql, params } = this.getSqlInsertQuery(table, data);
    return (await this.execute(sql, params)).insertId;
  }

  /** Inserts all records, or none when one of them fails. */
  async insertRecords<T extends SQLiteDBRecord<T>>(table: string, records: T[]): Promise<void> {
    if (!Array.isArray(records))
      throw new CoreError('Invalid parameter supplied to insertRecords, it should be an array.');
    await this.executeBatch(
      records.map((record): SQLiteDBBatchStatement => {
        const { sql, params } = this.getSqlInsertQuery(table, record);
        return [sql, params];
      }),
    );
  }

  /** Copies every record of another table. */
  async insertRecordsFrom(table: string, source: string): Promise<void> {
    await this.insertRecords(table, await this.getAllRecords<SQLiteDBRecordValues>(source));
  }

  getSqlInsertQuery<T extends SQLiteDBRecord<T>>(table: string, data: T): SQLiteDBQueryParams {
    this.formatDataToInsert(data);
    const columns = Object.keys(data);
    return {
      sql: `INSERT OR REPLACE INTO ${table} (${columns.join(',')}) VALUES (${columns.map(() => '?').join(',')})`,
      params: Object.values<SQLiteDBRecordValue>(data),
    };
  }

  /** Removes the properties that are not set from the object itself. */
  formatDataToInsert(data: object): void {
    for (const [name, value] of Object.entries(data)) {
      if (value === undefined) delete data[name as never];
    }
  }

  updateRecords<T extends SQLiteDBRecord<T>>(
    table: string,
    data: T,
    conditions?: SQLiteDBRecordValues,
  ): Promise<number> {
    const { sql, params } = whereClause(conditions);
    return this.updateRecordsWhere(table, data, sql, params);
  }

  /** Answers the number of changed rows. The methods that delete records do the same. */
  async updateRecordsWhere<T extends SQLiteDBRecord<T>>(
    table: string,
    data: T,
    where?: string,
    whereParams?: SQLiteDBRecordValue[],
  ): Promise<number> {
    this.formatDataToInsert(data ?? {});
    const columns = Object.keys(data ?? {});
    if (!columns.length) return 0;

    const sql = `UPDATE ${table} SET ${columns.map((column) => `${column} = ?`).join(', ')}${where ? ` WHERE ${where}` : ''}`;
    const params = Object.values<SQLiteDBRecordValue>(data);
    return (await this.execute(sql, where && whereParams ? [...params, ...whereParams] : params)).rowsAffected;
  }

  /** Without conditions, deletes all records. */
  deleteRecords(table: string, conditions?: SQLiteDBRecordValues | null): Promise<number> {
    if (!conditions) return this.deleteRecordsSelect(table);
    const { sql, params } = whereClause(conditions);
    return this.deleteRecordsSelect(table, sql, params);
  }

  deleteRecordsList(table: string, field: string, values: SQLiteDBRecordValue[]): Promise<number> {
    const { sql, params } = whereClauseList(field, values);
    return this.deleteRecordsSelect(table, sql, params);
  }

  async deleteRecordsSelect(table: string, select = '', params?: SQLiteDBRecordValue[]): Promise<number> {
    return (await this.execute(`DELETE FROM ${table}${select && ` WHERE ${select}`}`, params)).rowsAffected;
  }

  // Conditions.

  whereClause(conditions?: SQLiteDBRecordValues): SQLiteDBQueryParams {
    return whereClause(conditions);
  }

  whereClauseList(field: string, values: SQLiteDBRecordValue[]): SQLiteDBQueryParams {
    return whereClauseList(field, values);
  }

  /** The offset and the number of records for one page of results; 0 stands for "no limit". */
  normaliseLimitFromNum(limitFrom?: number, limitNum?: number): [offset: number, count: number] {
    return [Math.max(limitFrom || 0, 0), Math.max(limitNum || 0, 0)];
  }
}

function selectSql(fields: string, table: string, where: string): string {
  return `SELECT ${fields} FROM ${table}${where && ` WHERE ${where}`}`;
}
