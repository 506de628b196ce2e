import { type SqlDb, type SqlError, SqlErrorCode, type SqlValue } from '@/device/sql/sql';
import { CoreDB } from '@/core/services/db';
import { CorePlatform } from '@/core/services/platform';
import { SqlEngine, Translate } from '@/core/singletons';
import type { SQLiteDBRecordValue } from './types';

export type SQLiteDBBatchStatement = [sql: string, params?: SQLiteDBRecordValue[]];

/** The answer to a statement. */
export interface SQLiteDBResult {
  rows: { length: number; item(index: number): unknown };
  /** Number of rows written. */
  rowsAffected: number;
  insertId?: number;
}

/** One open database. It opens itself when it is created, and every operation waits for that. */
export class SQLiteDBConnection {
  db!: SqlDb;
  promise!: Promise<void>;

  constructor(public name: string) {
    this.init();
  }

  getName(): string {
    return this.name;
  }

  /** Resolves when the database is open. */
  ready(): Promise<void> {
    return this.promise;
  }

  async open(): Promise<void> {
    await this.ready();
    this.init();
    await this.ready();
  }

  async close(): Promise<void> {
    await this.ready();
    await this.db.close();
  }

  /** Runs one statement. */
  async execute(sql: string, params: SQLiteDBRecordValue[] = []): Promise<SQLiteDBResult> {
    await this.ready();
    const { rows, changes, insertId } = await this.db.run(sql, params as SqlValue[]).catch(explain);
    return { rows: { length: rows.length, item: (index) => rows[index] }, rowsAffected: changes, insertId };
  }

  /** Runs all statements in one transaction. */
  async executeBatch(statements: SQLiteDBBatchStatement[]): Promise<void> {
    await this.ready();
    await this.db.batch(statements as [string, SqlValue[]][]).catch(explain);
  }

  protected init(): void {
    this.promise = this.createDatabase().then((db) => {
      this.db = CoreDB.loggingEnabled ? { ...db, ...this.getDatabaseSpies(db) } : db;
    });
    // every operation waits for this promise and reports the error itself
    this.promise.catch(() => undefined);
  }

  protected async createDatabase(): Promise<SqlDb> {
    await CorePlatform.ready();
    return SqlEngine.open(this.name).catch(explain);
  }

  /** Wrappers around the calls that run statements, which write each statement to the query log. */
  protected getDatabaseSpies(db: SqlDb): Pick<SqlDb, 'run' | 'batch'> {
    const log = async <T>(sql: string, params: SqlValue[] | undefined, run: () => Promise<T>): Promise<T> => {
      const start = performance.now();
      const entry = () => ({ sql, params, duration: performance.now() - start, dbName: this.name });
      try {
        const result = await run();
        CoreDB.logQuery(entry());
        return result;
      } catch (error) {
        CoreDB.logQuery({ ...entry(), error });
        throw error;
      }
    };
    return {
      run: <T>(sql: string, params?: SqlValue[]) => log(sql, params, () => db.run<T>(sql, params)),
      batch: (statements) => {
        const sql = statements.map((statement) => statement.flat().join(',')).join(' | ');
        return log(sql, undefined, () => db.batch(statements));
      },
    };
  }
}

/** Turns an error of the device into the form that the callers expect. */
function explain(error: SqlError): never {
  if (error.message.includes('duplicate column name')) throw Object.assign(error, { code: 5 });
  if (error.code === SqlErrorCode.DISK_FULL)
    throw Object.assign(error, { message: Translate.instant('core.errordevicefull') });
  throw error;
}
