import { inject, Injectable } from '@angular/core';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSite } from '@/core/classes/site/site';
import type { SQLiteDB, SQLiteDBBatchStatement } from '@/core/classes/sqlitedb';
import { type CoreOutboxRecord, OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreSitesObjects } from './objects';

type Row = [table: string, record: SQLiteDBRecordValues];

/** Tells what this run of the app has put into the outbox from what an earlier one has left there. */
const RUN = Date.now();

/**
 * Keeps changes on the device while they are being sent, as the system may end the app at any time. They lie apart from
 * what waits: no page shows them, and no sync sends them. If the app ends before the site has answered, the next start
 * puts them where they would be if they had not arrived.
 */
@Injectable({ providedIn: 'root' })
export class CoreOutboxService {
  private readonly objects = inject(CoreSitesObjects);
  private readonly logger = CoreLogger.getInstance('CoreOutbox');
  private lastPlace = 0;

  /**
   * Sends a change, and keeps it meanwhile.
   *
   * @param store Stores the change. Gets an id that stands for the account, whose database then only notes what is
   * written. So everything else must be left alone: files, events, other accounts.
   * @param send Also has to store the change if it doesn't arrive.
   */
  async keepWhile<T>(siteId: string, store: (place: string) => Promise<unknown>, send: () => Promise<T>): Promise<T> {
    const site = await this.objects.getSite(siteId);
    // if the device is full, the change can still be sent
    const id = await this.keep(site, store).catch((error: unknown) => {
      this.logger.error('A change is sent without being kept', error);
      return undefined;
    });
    try {
      return await send();
    } finally {
      // Nobody has to wait for this. If it fails, the next sync finds out that the change has arrived.
      if (id) void CoreUtils.ignoreErrors(site.getDb().deleteRecords(OUTBOX_TABLE_NAME, { id }));
    }
  }

  private async keep(site: CoreSite, store: (place: string) => Promise<unknown>): Promise<number | undefined> {
    const place = `${site.getId()}/outbox/${++this.lastPlace}`;
    const notes = new Notes(site.getDb());
    this.objects.sites.set(
      place,
      Object.create(site, { id: { value: place }, getDb: { value: () => notes } }) as CoreSite,
    );
    try {
      await store(place);
    } finally {
      this.objects.sites.delete(place);
    }
    return site.getDb().insertRecord(OUTBOX_TABLE_NAME, { run: RUN, rows: JSON.stringify(notes.rows) });
  }
}

export const CoreOutbox = makeSingletonProxy(CoreOutboxService);

/** Puts what an earlier run of the app was sending to what waits. Never rejects. */
export async function restoreOutbox(db: SQLiteDB): Promise<void> {
  const left = await db
    .getRecordsSelect<CoreOutboxRecord>(OUTBOX_TABLE_NAME, 'run <> ?', [RUN], 'id')
    .catch((): CoreOutboxRecord[] => []); // a new account has no tables yet
  for (const { id, rows } of left) {
    const inserts = (JSON.parse(rows) as Row[]).map(([table, record]) => db.getSqlInsertQuery(table, record));
    const statements = inserts.map(({ sql, params }): SQLiteDBBatchStatement => [sql, params]);
    await db
      .executeBatch([...statements, [`DELETE FROM ${OUTBOX_TABLE_NAME} WHERE id = ?`, [id]]])
      .catch((error: unknown) => CoreLogger.getInstance('CoreOutbox').error('A change can’t be restored', error));
  }
}

/** Stands for a database: what is written is only noted, but read again. */
class Notes implements Pick<SQLiteDB, 'getRecord' | 'getRecords' | 'insertRecord' | 'insertRecords' | 'updateRecords'> {
  readonly rows: Row[] = [];

  constructor(private readonly db: SQLiteDB) {}

  async getRecords<T extends object>(table: string, conditions: SQLiteDBRecordValues = {}): Promise<T[]> {
    const noted = this.find(table, conditions);
    return noted ? [noted as T] : this.db.getRecords<T>(table, conditions);
  }

  async getRecord<T extends object>(table: string, conditions: SQLiteDBRecordValues): Promise<T> {
    const [record] = await this.getRecords<T>(table, conditions);
    if (!record) throw new CoreError('No records found.');
    return record;
  }

  insertRecord(table: string, record: object): Promise<undefined> {
    this.rows.push([table, record as SQLiteDBRecordValues]);
    return Promise.resolve(undefined);
  }

  insertRecords(table: string, records: object[]): Promise<void> {
    records.forEach((record) => void this.insertRecord(table, record));
    return Promise.resolve();
  }

  updateRecords(table: string, changes: object, conditions: SQLiteDBRecordValues = {}): Promise<number> {
    const noted = this.find(table, conditions);
    if (noted) Object.assign(noted, changes);
    return Promise.resolve(noted ? 1 : 0);
  }

  private find(table: string, conditions: SQLiteDBRecordValues): SQLiteDBRecordValues | undefined {
    return this.rows.find(
      ([name, record]) =>
        name === table && Object.entries(conditions).every(([column, value]) => record[column] === value),
    )?.[1];
  }
}
