import { Injectable } from '@angular/core';
import { beginSending, getSent, type Sent } from '@/core/classes/arrived';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { makeSingletonProxy } from '@/core/singletons';
import {
  CORE_XAPI_STATEMENTS_TABLE as STATEMENTS,
  CORE_XAPI_STATES_TABLE as STATES,
  type CoreXAPIStateDBRecord,
  type CoreXAPIStatementsDBRecord,
} from './database';

export interface CoreXAPIOfflineSaveOptions {
  courseId?: number;
  /** Name of the activity. */
  extra?: string;
  siteId?: string;
}

export interface CoreXAPIStateOptions {
  registration?: string | null;
  siteId?: string;
}

/** Something about an activity that is on its way to the site. */
export interface CoreXAPIDelivery {
  siteId: string;
  contextId?: number;
  /** Id of the row in which results are kept meanwhile, if the device has room for them. */
  row?: Promise<number | undefined>;
}

/** What is known of results that were sent without an answer. */
export interface CoreXAPISent extends Sent<number | null> {
  /** Results that the site has confirmed right before that or since, as they were sent. */
  confirmed?: string[];
}

/** How long it may take until the site has what is being sent, in milliseconds. */
const SENDING_TIME = 60_000;

/** How many results are remembered that the site has confirmed. Only the last seconds matter. */
const REMEMBERED = 50;

/** Keeps results and states until the site has them. */
@Injectable({ providedIn: 'root' })
export class CoreXAPIOfflineProvider {
  private readonly deliveries = new Set<CoreXAPIDelivery>();
  private confirmed: { site: CoreSite; contextId: number; statements: string; time: number }[] = [];

  /**
   * To be used for what is sent at once. Its row doesn't count as waiting until `send` has ended, or a sync would send
   * it too.
   */
  async whileSending<T>(delivery: CoreXAPIDelivery, send: () => Promise<T>): Promise<T> {
    this.deliveries.add(delivery);
    try {
      return await send();
    } finally {
      this.deliveries.delete(delivery);
    }
  }

  /**
   * Answers the id of the row.
   *
   * @param sent If they are being sent, or were sent without an answer of the site.
   */
  async saveStatements(
    contextId: number,
    component: string,
    statements: string,
    options: CoreXAPIOfflineSaveOptions = {},
    sent?: Sent<null>,
  ): Promise<number | undefined> {
    const site = await CoreSites.getSite(options.siteId);
    const confirmed = this.confirmed
      .filter((one) => sent && one.site === site && one.contextId === contextId && one.time >= sent.since)
      .map((one) => one.statements);
    return site.getDb().insertRecord(STATEMENTS, {
      contextid: contextId,
      component,
      statements,
      timecreated: CoreSiteClock.now(site),
      courseid: options.courseId,
      extra: options.extra,
      sent: sent ? JSON.stringify({ ...sent, confirmed }) : null,
    });
  }

  /**
   * To be called right before they are sent: if nobody answers, the site may have them all the same.
   *
   * @param lastAttempt Number of the user's last attempt on the site, where they are not among them yet.
   */
  async noteSentStatements(id: number, siteId: string, lastAttempt: number): Promise<void> {
    const sent = JSON.stringify(await beginSending(lastAttempt, siteId));
    await (await CoreSites.getSiteDb(siteId)).updateRecords(STATEMENTS, { sent }, { id });
  }

  /**
   * To be called when the site has confirmed results. Others of the same content may have been sent before without an
   * answer, or may be sent right after that, and may be equal: then it is not them that the site has.
   *
   * @param id Their own row, if there is one.
   */
  async noteOtherStatements(
    contextId: number,
    statements: string,
    id: number | undefined,
    siteId: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const db = site.getDb();
    const time = CoreSiteClock.timestamp(site);
    this.confirmed = [...this.confirmed, { site, contextId, statements, time }].slice(-REMEMBERED);
    for (const row of await db.getRecords<CoreXAPIStatementsDBRecord>(STATEMENTS, { contextid: contextId })) {
      const sent: CoreXAPISent | undefined = getSent(row);
      if (!sent || row.id === id) continue;
      const confirmed = [...(sent.confirmed ?? []), statements];
      await db.updateRecords(STATEMENTS, { sent: JSON.stringify({ ...sent, confirmed }) }, { id: row.id });
    }
  }

  async getStatements(id: number, siteId?: string): Promise<CoreXAPIStatementsDBRecord> {
    return (await CoreSites.getSiteDb(siteId)).getRecord(STATEMENTS, { id });
  }

  async getContextStatements(contextId: number, siteId?: string): Promise<CoreXAPIStatementsDBRecord[]> {
    return this.getWaiting(siteId, { contextid: contextId });
  }

  async getAllStatements(siteId?: string): Promise<CoreXAPIStatementsDBRecord[]> {
    return this.getWaiting(siteId);
  }

  async contextHasStatements(contextId: number, siteId?: string): Promise<boolean> {
    return (await this.getContextStatements(contextId, siteId)).length > 0;
  }

  async deleteStatements(id: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(STATEMENTS, { id });
  }

  async deleteStatementsForContext(contextId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(STATEMENTS, { contextid: contextId });
  }

  /**
   * Stores a state in the place of what is stored of it. The last one to be saved stays.
   *
   * @param options.madeAt For a state from an earlier run of the app, which may have been sent: its time, in
   * milliseconds by the clock of the site. It doesn't replace a newer one.
   */
  async saveState(
    component: string,
    itemId: number,
    stateId: string,
    stateData: string,
    options: CoreXAPIOfflineSaveOptions & CoreXAPIStateOptions & { madeAt?: number } = {},
  ): Promise<void> {
    const site = await CoreSites.getSite(options.siteId);
    const { registration = null, courseId, extra, madeAt } = options;
    const key = { component, itemid: itemId, stateid: stateId, registration };
    const now = madeAt ?? CoreSiteClock.now(site);
    const changes = { statedata: stateData, timemodified: now };
    // what is on its way gets to the site later than this is saved, see `dateStatesAnew`
    const timecreated = madeAt || this.isSending(itemId, site.getId()) ? now + SENDING_TIME : now;
    const record = { ...key, ...changes, timecreated, courseid: courseId ?? null, extra: extra ?? null };
    const marks = Object.keys(record).map(() => '?');
    const db = site.getDb();
    const where = db.whereClause(key);
    // In one step: two saves may overlap, and contents save their state while the app is closing, when the answer to a
    // first step would come too late for a second one.
    await db.executeBatch([
      [
        `UPDATE ${STATES} SET statedata = ?, timemodified = ? WHERE ${where.sql} AND timemodified <= ?`,
        [...Object.values(changes), ...where.params, madeAt ?? Number.MAX_SAFE_INTEGER],
      ],
      [
        `INSERT INTO ${STATES} (${Object.keys(record).join()}) SELECT ${marks.join()}
          WHERE NOT EXISTS (SELECT 1 FROM ${STATES} WHERE ${where.sql})`,
        [...Object.values(record), ...where.params],
      ],
    ]);
  }

  /**
   * To be called before a sync sends anything. What the site gets is newer than the states that wait, also when nobody
   * hears of it because the app is closed. The next sync must not take that for a change on another device.
   */
  async dateStatesAnew(states: CoreXAPIStateDBRecord[], siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const timecreated = CoreSiteClock.now(site) + SENDING_TIME;
    await Promise.all(
      states.map(({ component, itemid, stateid, registration }) =>
        site.getDb().updateRecords(STATES, { timecreated }, { component, itemid, stateid, registration }),
      ),
    );
  }

  /** Without a registration, any will do. */
  async getState(
    component: string,
    itemId: number,
    stateId: string,
    { registration, siteId }: CoreXAPIStateOptions = {},
  ): Promise<CoreXAPIStateDBRecord> {
    const conditions = withGiven({ component, itemid: itemId, stateid: stateId }, { registration });
    return (await CoreSites.getSiteDb(siteId)).getRecord(STATES, conditions);
  }

  async getItemStates(itemId: number, siteId?: string): Promise<CoreXAPIStateDBRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(STATES, { itemid: itemId }, 'timecreated');
  }

  async getAllStates(siteId?: string): Promise<CoreXAPIStateDBRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(STATES, undefined, 'timemodified');
  }

  async itemHasStates(itemId: number, siteId?: string): Promise<boolean> {
    return (await this.getItemStates(itemId, siteId)).length > 0;
  }

  /** Deletes what matches every option. `null` is for states without registration. */
  async deleteStates(
    component: string,
    options: CoreXAPIStateOptions & { itemId?: number; stateId?: string } = {},
  ): Promise<void> {
    const { itemId, stateId, registration, siteId } = options;
    const conditions = withGiven({ component }, { itemid: itemId, stateid: stateId, registration });
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(STATES, conditions);
  }

  async contextHasData(contextId: number, siteId?: string): Promise<boolean> {
    return (await this.contextHasStatements(contextId, siteId)) || this.itemHasStates(contextId, siteId);
  }

  private async getWaiting(
    siteId = CoreSites.getCurrentSiteId(),
    conditions?: SQLiteDBRecordValues,
  ): Promise<CoreXAPIStatementsDBRecord[]> {
    const db = await CoreSites.getSiteDb(siteId);
    // from before the rows are read: when they are here, some may be deleted already, and their delivery over
    const deliveries = [...this.deliveries].filter((delivery) => delivery.siteId === siteId);
    const rows = await db.getRecords<CoreXAPIStatementsDBRecord>(STATEMENTS, conditions, 'timecreated, id');
    const sending = await Promise.all(deliveries.map(({ row }) => row));
    return rows.filter(({ id }) => !sending.includes(id));
  }

  private isSending(id: number, siteId: string): boolean {
    return [...this.deliveries].some((delivery) => delivery.siteId === siteId && delivery.contextId === id);
  }
}

/** Adds only those conditions that have a value: without one, the database would look for NULL. */
function withGiven(conditions: SQLiteDBRecordValues, more: SQLiteDBRecordValues): SQLiteDBRecordValues {
  return { ...conditions, ...Object.fromEntries(Object.entries(more).filter(([, value]) => value !== undefined)) };
}

export const CoreXAPIOffline = makeSingletonProxy(CoreXAPIOfflineProvider);
