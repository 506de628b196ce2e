import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreDatabaseTable, type CoreDatabaseWrite } from './database-table';
import type { SQLiteDBRecord } from './types';

/** Base of the tables that keep records in memory. The memory follows each write to the database. */
export abstract class CoreCachedDatabaseTable<
  DBRecord extends SQLiteDBRecord<DBRecord>,
> extends CoreDatabaseTable<DBRecord> {
  /** Ends when the memory holds everything that has been written so far. Unset when it does. */
  protected writing?: Promise<void>;
  /**
   * Whether `keyColumns` are the only unique key of the table. Then the key alone tells which record an inserted one
   * replaces.
   */
  protected hasOneKey = false;

  constructor(
    database: SQLiteDB,
    name: string,
    protected readonly keyColumns: string[],
  ) {
    super(database, name);
  }

  override async initialize(): Promise<void> {
    const keys = await this.database.getKeyColumns(this.name);
    this.hasOneKey = keys.length === this.keyColumns.length && keys.every((name) => this.keyColumns.includes(name));
  }

  protected override async write(change: CoreDatabaseWrite): Promise<void> {
    const { kind, sql, params, columns } = change;
    if (!this.hasOneKey || columns?.some((column) => this.keyColumns.includes(column))) {
      await Promise.all([this.follow(super.write(change), () => undefined), this.refresh()]);
      return;
    }
    // The records are taken from the database's answer, as they have the default values there, and each value has the
    // type of its column.
    const stored = kind === 'delete' ? this.keyColumns.join() : '*';
    await this.follow(this.database.getRecordsSql<DBRecord>(`${sql} RETURNING ${stored}`, params), (records) => {
      for (const record of records) {
        const key = this.keyOf(record);
        // An inserted record comes last, also when it replaces another one. So the old one is removed first.
        if (kind !== 'update') this.forget(key);
        if (kind !== 'delete') this.remember(key, record);
      }
    });
  }

  /** Puts the answer of a query into memory, after the answers of all earlier queries. */
  protected follow<T>(query: Promise<T>, take: (answer: T) => void): Promise<void> {
    const earlier = this.writing;
    const taken = query.then(async (answer) => {
      await earlier;
      take(answer);
    });
    const writing = Promise.allSettled([earlier, taken]).then(() => {
      if (this.writing === writing) this.writing = undefined;
    });
    this.writing = writing;
    return taken;
  }

  /** The key under which the memory keeps a record. */
  protected keyOf(record: Partial<DBRecord>): unknown {
    return this.keyColumns.map((column) => record[column as keyof DBRecord]).join('\0');
  }

  /** Reads again from the database what the memory holds. */
  protected abstract refresh(): Promise<void>;
  protected abstract remember(key: unknown, record: DBRecord): void;
  protected abstract forget(key: unknown): void;
}
