import { Md5 } from 'ts-md5';
import { asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseCachingStrategy, type CoreDatabaseWhere } from '@/core/classes/database/types';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { WS_CACHE_TABLE_NAME } from '@/core/services/sites/schema';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { CoreSiteUpdateFrequency } from './constants';
import { isRefusal } from './failures';
import { CoreSiteFirstAnswers } from './first-answers';
import type { CoreSite } from './site';
import type { CoreSiteWSCacheRecord, CoreSiteWSPreSets } from './types';

const SLOWER_ON_MOBILE_DATA = 1.5;

/** Name of a value that is stored for the site: the time (in milliseconds) at which all answers were made old. */
const INVALIDATED_AT = 'wsCacheInvalidatedAt';

/** Something between the app and the site may have answered it, and would hide the site's answer for hours. */
const EMPTY_LIST = '[]';

/** How long an empty list is fresh, in milliseconds: a page that opens asks for it only once. */
const EMPTY_LIST_DELAY = 5000;

/**
 * The time that old answers get. It takes as many bytes as any other, so SQLite changes it in place. With another length,
 * it would write the whole answer once more, for which a full device has no room.
 */
const OLD = 2 ** 32;

const LAST_CHARACTER = '\u{10FFFF}';

/** Corrections of the clock up to this time are ignored, in milliseconds. */
const CORRECTION = 1000;

export interface CoreSiteCachedAnswer<T = unknown> {
  response: T;
  /** Whether the answer may be of any age. */
  expirationIgnored: boolean;
  /** The time until which the answer is fresh, in milliseconds. Absent when its age doesn't matter. */
  expirationTime?: number;
}

/** A question to the site that has no answer yet. */
export interface CoreSiteQuestion {
  cacheKey?: string;
  /** Whether data have changed since the question was sent, so that its answer may be old. */
  isOutdated?: boolean;
  /** Changes of stored answers that were made since. */
  changes?: CoreSiteAnswerChange[];
}

/** Changes an answer, or returns another one that replaces it. */
export type CoreSiteAnswerChange<T = unknown> = (answer: T) => T | void;

/**
 * The answers of one site that are stored on the device, in the site's database. Old answers are still used when the
 * site can't be reached.
 */
export class CoreSiteCache {
  private readonly table = asyncInstance(() =>
    CoreSites.getSiteTable<CoreSiteWSCacheRecord>(WS_CACHE_TABLE_NAME, {
      siteId: this.site.getId(),
      database: this.site.getDb(),
      config: { cachingStrategy: CoreDatabaseCachingStrategy.None },
    }),
  );

  /**
   * The value in the database, which is read with the first look-up. An answer that was stored in the same millisecond
   * counts as newer.
   */
  private invalidatedAt?: number;

  private readonly firstAnswers: CoreSiteFirstAnswers;

  /** The questions whose answers have not come yet. */
  readonly questions = new Set<CoreSiteQuestion>();

  /**
   * Changes of stored answers run one after the other, as each of them has to start from the result of the one before.
   */
  private changing: Promise<void> = Promise.resolve();

  constructor(private readonly site: CoreSite) {
    this.firstAnswers = new CoreSiteFirstAnswers(site);
  }

  /** Reads the answers that the first page will need. Never rejects. */
  prepare(): Promise<void> {
    return this.firstAnswers.load();
  }

  /** @param params The parameters as they are sent: as text and with the settings, but without the language. */
  getCacheId(method: string, params: object): string {
    return Md5.hashStr(`${method}:${CoreUtils.sortAndStringify(params)}`);
  }

  /** @param emergency Whether the site could not answer, so that an old answer may do. */
  async get<T>(id: string, preSets: CoreSiteWSPreSets, emergency = false): Promise<CoreSiteCachedAnswer<T>> {
    if (!preSets.getFromCache || !this.site.hasDb()) throw new CoreError('Get from cache is disabled.');

    const finding = this.find(id, preSets, emergency);
    const [entry] =
      this.invalidatedAt === undefined ? await Promise.all([finding, this.readInvalidationTime()]) : [await finding];
    if (!entry?.data) throw new CoreError('Cache entry not valid.');

    const storedAt = notToCome(entry.expirationTime);
    const freshSince = storedAt > this.getInvalidationTime() ? storedAt : 0;
    const expirationIgnored = !!preSets.omitExpires || !!preSets.forceOffline || !CoreNetwork.isOnline();
    const delay = entry.data === EMPTY_LIST ? EMPTY_LIST_DELAY : this.getExpirationDelay(preSets.updateFrequency);
    const expirationTime = expirationIgnored ? undefined : freshSince + delay;
    if (expirationTime !== undefined && Date.now() > this.getLastUse(freshSince, expirationTime, preSets)) {
      throw new CoreError('Cache entry is expired.');
    }

    return { response: CoreTextUtils.parseJSON<T>(entry.data, {} as T), expirationIgnored, expirationTime };
  }

  /** @param isOld Whether the answer is stored as old, to be used only when there is no newer one. */
  async save(id: string, response: unknown, preSets: CoreSiteWSPreSets, isOld = false): Promise<void> {
    if (!this.site.hasDb()) return;

    // written before anything is awaited, as others may change the answer after that
    const data = JSON.stringify(response);
    this.firstAnswers.forget();
    const { cacheKey, component, componentId } = preSets;
    const uniqueKey = preSets.uniqueCacheKey ? cacheKey : undefined;
    // the answer to a later question has come first, and is stored already
    if (isOld && (await this.isStoredFresh(uniqueKey ? { key: uniqueKey } : { id }))) return;

    const entry: CoreSiteWSCacheRecord = {
      id,
      data,
      expirationTime: isOld ? 0 : Math.max(Date.now(), this.getInvalidationTime() + 1),
      ...(cacheKey ? { key: cacheKey } : {}),
      ...(component ? { component } : {}),
      ...(component && componentId ? { componentId } : {}),
    };
    if (!uniqueKey) return this.table.insert(entry);

    const db = this.site.getDb();
    const { sql, params } = db.getSqlInsertQuery(WS_CACHE_TABLE_NAME, { ...entry });
    // in one transaction, so that only one answer is stored when two come at once
    await db.executeBatch([
      [`DELETE FROM ${WS_CACHE_TABLE_NAME} WHERE key = ?`, [uniqueKey]],
      [sql, params],
    ]);
  }

  /**
   * Changes the stored answers with a key, when the app knows what the site would answer now. This doesn't make them
   * fresher. An answer that was asked for earlier and is still on its way gets the same change, as it could take their
   * place.
   *
   * @param isPrefix Whether all keys that start like this are meant.
   */
  async change<T>(key: string, change: CoreSiteAnswerChange<T>, isPrefix = false): Promise<void> {
    const isMeant = (cacheKey?: string): boolean => (isPrefix ? !!cacheKey?.startsWith(key) : cacheKey === key);
    this.outdate(isMeant);
    for (const question of this.questions) {
      if (isMeant(question.cacheKey)) (question.changes ??= []).push(change as CoreSiteAnswerChange);
    }
    const changing = this.changing.then(async () => {
      const entries = isPrefix ? this.table.getManyWhere(startingWith(key)) : this.table.getMany({ key });
      for (const { id, data: stored } of await entries) {
        const answer = JSON.parse(stored) as T;
        if (isRefusal(answer)) continue;
        const data = JSON.stringify(applyChange(answer, change));
        const sql = `UPDATE ${WS_CACHE_TABLE_NAME} SET data = ? WHERE id = ?`;
        // A full device only has room for the new answer once the old one is gone. If it is too long even then, nobody
        // must take the old one for what the site has.
        await this.site
          .getDb()
          .executeBatch([
            [sql, ['', id]],
            [sql, [data, id]],
          ])
          .catch(() => this.table.deleteByPrimaryKey({ id }));
      }
    });
    this.changing = changing.catch(() => undefined); // the caller gets the error
    await changing;
  }

  async delete(id: string, preSets: CoreSiteWSPreSets, allCacheKey = false): Promise<void> {
    this.firstAnswers.forget();
    if (allCacheKey) await this.table.delete({ key: preSets.cacheKey });
    else await this.table.deleteByPrimaryKey({ id });
  }

  async deleteComponent(component: string, componentId?: number | string): Promise<void> {
    if (!component) return;
    this.firstAnswers.forget();
    await this.table.delete({ component, ...(componentId ? { componentId } : {}) });
  }

  async getComponentSize(component: string, componentId?: number | string | null): Promise<number> {
    const hasId = componentId !== undefined && componentId !== null;
    return this.sumSizes({
      sql: `WHERE component = ?${hasId ? ' AND componentId = ?' : ''}`,
      sqlParams: hasId ? [component, componentId] : [component],
      js: (entry) => entry.component === component && (!hasId || String(entry.componentId) === String(componentId)),
    });
  }

  async getSize(): Promise<number> {
    return this.sumSizes();
  }

  /** Makes all answers old. Only a time is stored for that, as there may be hundreds of megabytes of answers. */
  async invalidateAll(): Promise<void> {
    this.outdate(() => true);
    try {
      this.invalidatedAt = Date.now();
      await this.site.setLocalSiteConfig(INVALIDATED_AT, this.invalidatedAt);
    } finally {
      CoreEvents.trigger(CoreEvents.WS_CACHE_INVALIDATED, {}, this.site.getId());
    }
  }

  async invalidateKey(key: string): Promise<void> {
    if (!key) return;
    this.outdate((cacheKey) => cacheKey === key);
    await this.makeOld({ sql: 'key = ?', sqlParams: [key], js: (entry) => entry.key === key });
  }

  async invalidateKeys(keys: string[]): Promise<void> {
    if (!this.site.hasDb()) throw new CoreError('Site DB not initialized');
    await Promise.all(keys.map((key) => this.invalidateKey(key)));
  }

  async invalidateKeysStartingWith(prefix: string): Promise<void> {
    await this.makeOldFrom(prefix, OLD);
  }

  /**
   * Makes answers so old that the site is asked again, if they are of those that change the most. Who shows stored
   * answers first goes on doing so, while he would wait for the site after `invalidateKeysStartingWith`.
   */
  async expireKeysStartingWith(prefix: string): Promise<void> {
    await this.makeOldFrom(prefix, Date.now() - SLOWER_ON_MOBILE_DATA * this.getExpirationDelay());
  }

  getExpirationDelay(updateFrequency = CoreSiteUpdateFrequency.USUALLY): number {
    const delay =
      this.site.UPDATE_FREQUENCIES[updateFrequency] ?? this.site.UPDATE_FREQUENCIES[CoreSiteUpdateFrequency.USUALLY];
    return CoreNetwork.isNetworkAccessLimited() ? delay * SLOWER_ON_MOBILE_DATA : delay;
  }

  private async isStoredFresh(conditions: Partial<CoreSiteWSCacheRecord>): Promise<boolean> {
    return (await this.table.getMany(conditions)).some(
      ({ expirationTime }) => expirationTime > Math.max(OLD, this.getInvalidationTime()),
    );
  }

  private outdate(isMeant: (cacheKey?: string) => boolean): void {
    this.firstAnswers.forget();
    for (const question of this.questions) question.isOutdated ||= isMeant(question.cacheKey);
  }

  private async makeOldFrom(prefix: string, expirationTime: number): Promise<void> {
    if (!prefix) return;
    this.outdate((cacheKey) => !!cacheKey?.startsWith(prefix));
    await this.makeOld(startingWith(prefix), expirationTime);
  }

  /**
   * Makes answers old. Those that are old already are left out, as pages often make the same answers old several times.
   */
  private async makeOld(
    { sql, sqlParams, js }: CoreDatabaseWhere<CoreSiteWSCacheRecord>,
    expirationTime = OLD,
  ): Promise<void> {
    await this.table.updateWhere(
      { expirationTime },
      {
        sql: `${sql} AND expirationTime > ?`,
        sqlParams: [...(sqlParams ?? []), expirationTime],
        js: (entry) => js(entry) && entry.expirationTime > expirationTime,
      },
    );
  }

  private async readInvalidationTime(): Promise<void> {
    const time = await this.site.getLocalSiteConfig(INVALIDATED_AT, 0);
    // unless all answers were made old while this was read
    this.invalidatedAt ??= time;
  }

  private getInvalidationTime(): number {
    return notToCome(this.invalidatedAt ?? 0);
  }

  /** The time until which an answer may be used that was fresh at some time, in milliseconds. */
  private getLastUse(freshSince: number, expirationTime: number, preSets: CoreSiteWSPreSets): number {
    if (!preSets.updateInBackground || CoreConstants.CONFIG.disableCallWSInBackground) return expirationTime;
    return freshSince + (CoreConstants.CONFIG.callWSInBackgroundExpirationTime ?? CoreConstants.SECONDS_WEEK * 1000);
  }

  private async find(
    id: string,
    { cacheKey, getCacheUsingCacheKey, getEmergencyCacheUsingCacheKey }: CoreSiteWSPreSets,
    emergency: boolean,
  ): Promise<CoreSiteWSCacheRecord | undefined> {
    if (cacheKey && (getCacheUsingCacheKey || (emergency && getEmergencyCacheUsingCacheKey))) {
      const entries = await this.findBy('key', cacheKey);
      if (entries.length) return entries.find((entry) => entry.id === id) ?? entries[0];
    }

    return (await this.findBy('id', id))[0];
  }

  private async findBy(column: 'id' | 'key', value: string): Promise<CoreSiteWSCacheRecord[]> {
    return this.firstAnswers.find(column, value) ?? this.table.getMany({ [column]: value });
  }

  private async sumSizes(conditions?: Parameters<typeof this.table.reduce>[1]): Promise<number> {
    const size = await this.table.reduce(
      // The size in bytes is known without reading the text, while its length in characters isn't.
      {
        sql: 'SUM(octet_length(data))',
        js: (sum: number, entry) => sum + new Blob([entry.data]).size,
        jsInitialValue: 0,
      },
      conditions,
    );
    // without entries, the sum is null
    return size ?? 0;
  }
}

const startingWith = (prefix: string): CoreDatabaseWhere<CoreSiteWSCacheRecord> => ({
  // does the same as LIKE, but can use the index of the table
  sql: 'key >= ? AND key < ?',
  sqlParams: [prefix, prefix + LAST_CHARACTER],
  js: (entry) => !!entry.key?.startsWith(prefix),
});

/** Answers the changed answer. */
export function applyChange<T>(answer: T, change: CoreSiteAnswerChange<T>): T {
  const other = change(answer);
  return other === undefined ? answer : other;
}

/** Answers a stored time, or 0 if it is in the future, because the device's clock has been set back since. */
function notToCome(time: number): number {
  return time > Date.now() + CORRECTION ? 0 : time;
}
