import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreDatabaseTable, type CoreDatabaseWrite } from './database-table';
import type { SQLiteDBRecord } from './types';

/** What tables with a memory have in common: it follows every write. */
export abstract class CoreCachedDatabaseTable<DBRecord extends SQLiteDBRecord<DBRecord>> extends CoreDatabaseTable<DBRecord> {
  /** Settles when memory holds all that has been written so far; unset when it does. */
  protected writing?: Promise<void>;
  /** Whether the key is the table's only one, so that it tells which record takes the place of another. */
  protected hasOneKey = false;

  constructor(database: SQLiteDB, name: string, protected readonly keyColumns: string[]) {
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
    // The database tells what it has stored: with its defaults, and each value in the type of its column.
    const stored = kind === 'delete' ? this.keyColumns.join() : '*';
    await this.follow(this.database.getRecordsSql<DBRecord>(`${sql} RETURNING ${stored}`, params), (records) => {
      for (const record of records) {
        const key = this.keyOf(record);
        if (kind !== 'update') this.forget(key); // an inserted record comes last, also when it replaces another
        if (kind !== 'delete') this.remember(key, record);
      }
    });
  }

  /** Takes the answer of a query into memory, after those of all earlier ones. */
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

  /** What memory keeps a record under. */
  protected keyOf(record: Partial<DBRecord>): unknown {
    return this.keyColumns.map((column) => record[column as keyof DBRecord]).join('\0');
  }

  /** Replaces what memory holds by what the database holds after the last write. */
  protected abstract refresh(): Promise<void>;
  protected abstract remember(key: unknown, record: DBRecord): void;
  protected abstract forget(key: unknown): void;
}
