import { CoreCachedDatabaseTable } from './cached-table';
import type { CoreDatabaseWrite } from './database-table';
import type { SQLiteDBRecord, SQLiteDBRecordValue } from './types';

const KEPT_ANSWERS = 500;

/** A table of which memory holds what has been read before. */
export class CoreLazyDatabaseTable<
  DBRecord extends SQLiteDBRecord<DBRecord>,
> extends CoreCachedDatabaseTable<DBRecord> {
  /** The records by their keys; null when the table has no record with that key. */
  private readonly records = new Map<unknown, DBRecord | null>();
  /** The answers to all other queries. Each write deletes them, as it may change them. */
  private readonly answers = new Map<string, object[]>();
  /** The number of writes so far. An answer is not kept when there was a write after its query. */
  private writes = 0;

  override async getOneByPrimaryKey(primaryKey: Partial<DBRecord>): Promise<DBRecord> {
    if (!this.hasOneKey) return this.getOne(primaryKey);
    const key = this.keyOf(primaryKey);
    let record = this.writing ? undefined : this.records.get(key);
    if (record === undefined) {
      const { writes } = this;
      const { sql, params } = this.database.whereClause(primaryKey);
      [record = null] = await super.read<DBRecord>(`SELECT * FROM ${this.name} WHERE ${sql}`, params);
      if (writes === this.writes) this.records.set(key, record);
    }
    return { ...this.found(record) };
  }

  protected override async read<T extends object>(sql: string, params: SQLiteDBRecordValue[] = []): Promise<T[]> {
    const key = JSON.stringify([sql, params]);
    let answer = this.writing ? undefined : this.answers.get(key);
    if (!answer) {
      const { writes } = this;
      answer = await super.read<T>(sql, params);
      if (this.answers.size === KEPT_ANSWERS) this.answers.clear();
      if (writes === this.writes) this.answers.set(key, answer);
    }
    return answer.map((row) => ({ ...row })) as T[];
  }

  protected override write(change: CoreDatabaseWrite): Promise<void> {
    this.writes++;
    return super.write(change);
  }

  protected refresh(): Promise<void> {
    return this.follow(Promise.resolve(), () => {
      this.records.clear();
      this.answers.clear();
    });
  }

  protected remember(key: unknown, record: DBRecord): void {
    this.records.set(key, record);
    this.answers.clear();
  }

  protected forget(key: unknown): void {
    this.records.set(key, null);
    this.answers.clear();
  }
}
