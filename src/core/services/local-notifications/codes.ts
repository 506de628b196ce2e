import { CorePromisedValue } from '@/core/classes/promised-value';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import type { CodeRecord, CodesTable } from './database';

interface CodeRequest {
  table: CodesTable;
  id: string;
  answer: CorePromisedValue<number>;
}

/** Gives each site and each component a number that never changes. */
export class CoreLocalNotificationsCodes {
  private readonly codes = new Map<string, number>();
  private readonly requests = new Map<string, CodeRequest>();

  constructor(private readonly getDB: () => Promise<SQLiteDB>) {}

  /** Finds the number for an id. Only one request is handled at a time, so that the same number isn't given twice. */
  requestCode(table: CodesTable, id: string): Promise<number> {
    const key = getKey(table, id);
    const waiting = this.requests.get(key);
    if (waiting) return waiting.answer;

    const answer = new CorePromisedValue<number>();
    this.requests.set(key, { table, id, answer });
    if (this.requests.size === 1) void this.processRequests();

    return answer;
  }

  /** Changes the id of a component. Its number stays the same. */
  async rename(table: CodesTable, oldId: string, newId: string): Promise<void> {
    await (await this.getDB()).updateRecords(table, { id: newId }, { id: oldId });
    this.codes.delete(getKey(table, oldId));
    this.codes.delete(getKey(table, newId));
  }

  private async processRequests(): Promise<void> {
    // requests that are added during this loop are also handled
    for (const [key, { table, id, answer }] of this.requests) {
      try {
        answer.resolve(await this.getCode(table, id));
      } catch (error) {
        answer.reject(error);
      }
      this.requests.delete(key);
    }
  }

  private async getCode(table: CodesTable, id: string): Promise<number> {
    const key = getKey(table, id);
    const known = this.codes.get(key);
    if (known !== undefined) return known;

    const db = await this.getDB();
    const [stored] = await db.getRecords<CodeRecord>(table, { id });
    const code = stored?.code ?? (await this.createCode(db, table, id));
    this.codes.set(key, code);

    return code;
  }

  private async createCode(db: SQLiteDB, table: CodesTable, id: string): Promise<number> {
    const [last] = await db.getRecords<CodeRecord>(table, undefined, 'code DESC', '*', 0, 1);
    const code = last ? last.code + 1 : 0;
    await db.insertRecord<CodeRecord>(table, { id, code });

    return code;
  }
}

function getKey(table: CodesTable, id: string): string {
  return `${table}#${id}`;
}
