import { Injectable } from '@angular/core';
import { beginSending, noteSent, type Sent } from '@/core/classes/arrived';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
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

/** Keeps results and states until the site has them. */
@Injectable({ providedIn: 'root' })
export class CoreXAPIOfflineProvider {
  /** Saves of one state, by what tells it from the others: each has to see the row of the one before. */
  private readonly saving = new Map<string, Promise<void>>();

  /** @param sent If they were sent without an answer of the site. */
  async saveStatements(
    contextId: number,
    component: string,
    statements: string,
    options: CoreXAPIOfflineSaveOptions = {},
    sent?: Sent<null>,
  ): Promise<void> {
    const site = await CoreSites.getSite(options.siteId);
    await site.getDb().insertRecord(STATEMENTS, {
      contextid: contextId,
      component,
      statements,
      timecreated: CoreSiteClock.now(site),
      courseid: options.courseId,
      extra: options.extra,
      sent: sent ? JSON.stringify(sent) : null,
    });
  }

  /** To be called right before they are sent: if nobody answers, the site may have them all the same. */
  async noteSentStatements(id: number, siteId: string): Promise<void> {
    // results never change, so there are no versions to tell apart
    await noteSent({ siteId, table: STATEMENTS, key: { id } }, await beginSending(null, siteId));
  }

  async getStatements(id: number, siteId?: string): Promise<CoreXAPIStatementsDBRecord> {
    return (await CoreSites.getSiteDb(siteId)).getRecord(STATEMENTS, { id });
  }

  async getContextStatements(contextId: number, siteId?: string): Promise<CoreXAPIStatementsDBRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(STATEMENTS, { contextid: contextId }, 'timecreated, id');
  }

  async getAllStatements(siteId?: string): Promise<CoreXAPIStatementsDBRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(STATEMENTS, undefined, 'timecreated, id');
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

  /** Stores a state in the place of what is stored of it. The last one to be saved stays. */
  async saveState(
    component: string,
    itemId: number,
    stateId: string,
    stateData: string,
    options: CoreXAPIOfflineSaveOptions & CoreXAPIStateOptions = {},
  ): Promise<void> {
    const site = await CoreSites.getSite(options.siteId);
    const { registration = null, courseId, extra } = options;
    const key = { component, itemid: itemId, stateid: stateId, registration };
    const id = JSON.stringify([site.getId(), key]);
    const save = async (): Promise<void> => {
      const now = CoreSiteClock.now(site);
      const db = site.getDb();
      if (await db.updateRecords(STATES, { statedata: stateData, timemodified: now }, key)) return;
      await db.insertRecord(STATES, {
        ...key,
        statedata: stateData,
        timecreated: now,
        timemodified: now,
        courseid: courseId,
        extra,
      });
    };
    // whoever has asked for the save before is told of its failure, which must not stop this one
    const saving = (this.saving.get(id) ?? Promise.resolve()).catch(() => undefined).then(save);
    this.saving.set(id, saving);
    try {
      await saving;
    } finally {
      if (this.saving.get(id) === saving) this.saving.delete(id);
    }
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
}

/** Adds only those conditions that have a value: without one, the database would look for NULL. */
function withGiven(conditions: SQLiteDBRecordValues, more: SQLiteDBRecordValues): SQLiteDBRecordValues {
  return { ...conditions, ...Object.fromEntries(Object.entries(more).filter(([, value]) => value !== undefined)) };
}

export const CoreXAPIOffline = makeSingletonProxy(CoreXAPIOfflineProvider);
