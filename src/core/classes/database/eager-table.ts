/*
 * Answers reads from a map that holds the whole table, without a query. `initialize` and `refresh`
 * fill the map through `load`, while `remember` and `forget` change a single entry. Reads go
 * through `filter` or look up one key, and both first wait for `writing` when it is set.
 * Conditions are therefore judged by their JavaScript side, which must agree with the SQL.
 */
import { CoreCachedDatabaseTable } from './cached-table';
import { compareBy, matches } from './records';
import type {
  CoreDatabaseConditions,
  CoreDatabaseQueryOptions,
  CoreDatabaseReducer,
  CoreDatabaseWhere,
  SQLiteDBRecord,
} from './types';

/** A table that is held in memory as a whole, and read only there. */
export class CoreEagerDatabaseTable<
  DBRecord extends SQLiteDBRecord<DBRecord>,
> extends CoreCachedDatabaseTable<DBRecord> {
  /**
   * Filed under the key value when the table has one key, else under the record object itself,
   * which only keeps the entries apart.
   */
  private records = new Map<unknown, DBRecord>();

  override async initialize(): Promise<void> {
    // asked for at the same time as the keys, as the first page waits for many tables
    const records = this.database.getAllRecords<DBRecord>(this.name);
    // The map is built after both have ended, because `load` needs to know the keys.
    await this.load(Promise.all([records, super.initialize()]).then(([all]) => all));
  }

  override async getMany(
    conditions?: CoreDatabaseConditions<DBRecord>,
    { sorting }: CoreDatabaseQueryOptions<DBRecord> = {},
  ): Promise<DBRecord[]> {
    const records = await this.filter((record) => matches(record, conditions));
    // `filter` answers a new array, so sorting in place leaves the map alone. Records that compare
    // as equal stay in the order `filter` gave them.
    if (sorting?.length) records.sort(compareBy(sorting));
    return records.map(copy);
  }

  override async getManyWhere({ js }: CoreDatabaseWhere<DBRecord>): Promise<DBRecord[]> {
    return (await this.filter(js)).map(copy);
  }

  override async getOne(
    conditions?: CoreDatabaseConditions<DBRecord>,
    options?: CoreDatabaseQueryOptions<DBRecord>,
  ): Promise<DBRecord> {
    return this.found((await this.getMany(conditions, options))[0]);
  }

  override async getOneByPrimaryKey(primaryKey: Partial<DBRecord>): Promise<DBRecord> {
    if (!this.hasOneKey) return this.getOne(primaryKey);
    if (this.writing) await this.writing;
    // The check comes before the copy: copying undefined would give an empty object instead of an
    // error.
    return copy(this.found(this.records.get(this.keyOf(primaryKey))));
  }

  override async reduce<Result>(
    reducer: CoreDatabaseReducer<DBRecord, Result>,
    conditions?: CoreDatabaseWhere<DBRecord>,
  ): Promise<Result> {
    // The reducer gets the stored records, not copies, so it must not change them. Without a match
    // the result is the initial value.
    return (await this.filter(conditions?.js ?? (() => true))).reduce(reducer.js, reducer.jsInitialValue);
  }

  override async hasAny(conditions?: CoreDatabaseConditions<DBRecord>): Promise<boolean> {
    return (await this.filter((record) => matches(record, conditions))).length > 0;
  }

  protected refresh(): Promise<void> {
    return this.load(this.database.getAllRecords<DBRecord>(this.name));
  }

  private load(answer: Promise<DBRecord[]>): Promise<void> {
    return this.follow(answer, (records) => {
      this.records = new Map(records.map((record) => [this.hasOneKey ? this.keyOf(record) : record, record]));
    });
  }

  protected remember(key: unknown, record: DBRecord): void {
    // A replaced record keeps its place in the map and a new one goes last; `filter` restores the
    // order of numeric keys.
    this.records.set(key, record);
  }

  protected forget(key: unknown): void {
    this.records.delete(key);
  }

  private async filter(test: (record: DBRecord) => boolean): Promise<DBRecord[]> {
    if (this.writing) await this.writing;
    const records = [...this.records.values()].filter((record) => test(record));
    const [column] = this.keyColumns as (keyof DBRecord)[];
    // Records stored with the keys 10 and 2 are answered as 2, 10. An empty result has no first
    // record and is not sorted.
    const isNumbered = this.keyColumns.length === 1 && typeof records[0]?.[column] === 'number';
    // the database sorts records by their key when it is a number
    return isNumbered ? records.sort((a, b) => Number(a[column]) - Number(b[column])) : records;
  }
}

/** Records are answered as copies, as the caller may change them. */
function copy<DBRecord extends object>(record: DBRecord): DBRecord {
  return { ...record };
}
