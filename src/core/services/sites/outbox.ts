import { Injectable } from '@angular/core';
import type { SQLiteDB, SQLiteDBBatchStatement, SQLiteDBRecordValues } from '@/core/classes/sqlitedb';
import { type CoreWaitingRow, toInserts } from '@/core/classes/waiting-row';
import { toTypedText } from '@/core/components/send-message-form/typed-text';
import { DRAFTS_TABLE_NAME } from '@/core/features/editor/services/editor-offline-db';
import { CoreEditorLastWords } from '@/core/features/editor/services/last-words';
import { CoreSites } from '@/core/services/sites';
import { type CoreOutboxRecord, OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';

type Row = Pick<CoreWaitingRow, 'table' | 'record'>;

interface Kept {
  id: number;
  rows: Row[];
}

/** A change that is on its way to the site. */
interface Leaving {
  db: SQLiteDB;
  keeping: Promise<Kept>;
  /** Later changes that were faster, and may have taken its place. */
  newer: Promise<Kept>[];
}

/**
 * Puts a change among what waits.
 *
 * @param makeRoom Deletes what its rows don't replace by themselves.
 */
export type CoreOutboxWait = (makeRoom?: () => Promise<unknown>) => Promise<void>;

/** Tells what this run of the app has put into the outbox from what an earlier one has left there. */
const RUN = Date.now();

/** The accounts in which something was left. */
const restored = new Set<string>();

/**
 * Keeps changes on the device while they are being sent, as the system may end the app at any time. They lie apart from
 * what waits: no page shows them, and no sync sends them. If the app ends before the site has answered, the next start
 * puts them among what waits.
 */
@Injectable({ providedIn: 'root' })
export class CoreOutboxService {
  private readonly logger = CoreLogger.getInstance('CoreOutbox');
  private readonly leaving = new Set<Leaving>();

  /** Whether an earlier run of the app has ended while it was sending something. */
  hasRestored(siteId: string): boolean {
    return restored.has(siteId);
  }

  /**
   * Sends a change, and keeps it meanwhile. Both begin at the same time, so that nobody waits for the device.
   *
   * @param makeRows Makes the rows with which the change would wait. It may also copy the files that belong to them.
   * @param send Gets a function that puts the rows among what waits. It has to call that if the change doesn't arrive,
   * unless it rejects: then the user knows that the change is not done. `isKept` resolves when the device keeps the
   * change.
   * @param replacesOlder Whether nobody needs an older change with the same rows any more, once this one has arrived or
   * waits. An older one can still be on its way on a bad line, and fail after that.
   */
  async keepWhile<T>(
    siteId: string,
    makeRows: () => Promise<CoreWaitingRow[]>,
    send: (wait: CoreOutboxWait, isKept: Promise<unknown>) => Promise<T>,
    replacesOlder = false,
  ): Promise<T> {
    const db = await CoreSites.getSiteDb(siteId);
    const keeping = keep(db, makeRows);
    keeping.catch((error: unknown) => this.logger.error('A change is sent without being kept', error));
    const change: Leaving = { db, keeping, newer: [] };
    const older = replacesOlder ? [...this.leaving].filter((other) => other.db === db) : [];
    this.leaving.add(change);
    const replaceOlder = (): void => {
      for (const other of older) {
        other.newer.push(keeping);
        void forgetIfOutdated(other);
      }
    };
    let isWaiting = false;
    try {
      const answer = await send(async (makeRoom) => {
        if (await isOutdated(change)) return;
        await makeRoom?.();
        const kept = await keeping.catch(() => undefined);
        // if the device could not keep it, this tries once more, and rejects with the reason
        await db.executeBatch(kept ? toMove(db, kept) : toInserts(db, await makeRows()));
        isWaiting = true;
        replaceOlder();
      }, keeping);
      if (!isWaiting) replaceOlder();
      return answer;
    } finally {
      this.leaving.delete(change);
      const kept = await keeping.catch(() => undefined);
      // Nobody has to wait for this. If it fails, the next sync finds out that the change has arrived.
      if (kept && !isWaiting) void CoreUtils.ignoreErrors(db.deleteRecords(OUTBOX_TABLE_NAME, { id: kept.id }));
    }
  }
}

export const CoreOutbox = makeSingletonProxy(CoreOutboxService);

/** Puts what an earlier run of the app was sending among what waits. Never rejects. */
export async function restoreOutbox(db: SQLiteDB, siteId: string): Promise<void> {
  const left = await db
    .getRecordsSelect<CoreOutboxRecord>(OUTBOX_TABLE_NAME, 'run <> ?', [RUN], 'id')
    .catch((): CoreOutboxRecord[] => []); // a new account has no tables yet
  if (left.length) restored.add(siteId);
  for (const { id, rows } of left) {
    try {
      const change = { id, rows: JSON.parse(rows) as Row[] };
      await db.executeBatch(toMove(db, change));
      await forgetDrafts(db, siteId, change.rows);
    } catch (error) {
      CoreLogger.getInstance('CoreOutbox').error('A change can’t be restored', error);
    }
  }
}

/** What is sent from here was not "written, but not sent", as the editor would say. */
async function forgetDrafts(db: SQLiteDB, siteId: string, rows: Row[]): Promise<void> {
  const values = rows.flatMap(({ record }) => Object.values(record) as unknown[]);
  // drafts are stored without spaces at their ends, and those of fields without an editor as they were typed
  const texts = values
    .flatMap((value) => (typeof value === 'string' ? [value.trim(), toTypedText(value).trim()] : []))
    .filter(Boolean);
  CoreEditorLastWords.forgetSent(texts, siteId);
  await db.deleteRecordsList(DRAFTS_TABLE_NAME, 'drafttext', texts);
}

async function keep(db: SQLiteDB, makeRows: () => Promise<CoreWaitingRow[]>): Promise<Kept> {
  const rows = (await makeRows()).map(({ table, record }): Row => ({ table, record }));
  const id = await db.insertRecord(OUTBOX_TABLE_NAME, { run: RUN, rows: JSON.stringify(rows) });
  return { id: id!, rows };
}

/** In one step, or the change would wait twice if the app ends in between. */
const toMove = (db: SQLiteDB, { id, rows }: Kept): SQLiteDBBatchStatement[] => [
  ...toInserts(db, rows),
  [`DELETE FROM ${OUTBOX_TABLE_NAME} WHERE id = ?`, [id]],
];

/** Whether a newer change has taken the place of this one. Then it must not come back, also if it fails late. */
async function isOutdated({ db, keeping, newer }: Leaving): Promise<boolean> {
  if (!newer.length) return false;
  const toKey = async ({ table, record }: Row): Promise<string | undefined> => {
    const values = (await db.getKeyColumns(table)).map((column) => (record as SQLiteDBRecordValues)[column]);
    // without a key, or with one that the table gives, no row replaces another one
    return values.length && values.every((value) => value !== undefined) ? JSON.stringify([table, values]) : undefined;
  };
  const toKeys = async (change: Promise<Kept>) => Promise.all((await change).rows.map(toKey));
  const checks = newer.map(async (other) => {
    const [keys, newerKeys] = await Promise.all([toKeys(keeping), toKeys(other)]);
    return keys.every((key) => key && newerKeys.includes(key));
  });
  // if the device could not keep one of them, they can't be compared
  return (await Promise.all(checks.map((check) => check.catch(() => false)))).includes(true);
}

/** The next start must not take it for work that was left. Never rejects. */
async function forgetIfOutdated(change: Leaving): Promise<void> {
  if (!(await isOutdated(change))) return;
  const { id } = await change.keeping;
  await CoreUtils.ignoreErrors(change.db.deleteRecords(OUTBOX_TABLE_NAME, { id }));
}
