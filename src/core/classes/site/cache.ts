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
import type { CoreSite } from './site';
import type { CoreSiteWSCacheRecord, CoreSiteWSPreSets } from './types';

const SLOWER_ON_MOBILE_DATA = 1.5;

/** Among the site's values on the device: all answers stored until then are old, in milliseconds. */
const INVALIDATED_AT = 'wsCacheInvalidatedAt';

const LAST_CHARACTER = '\u{10FFFF}';

/** How much a clock may be corrected without anybody minding, in milliseconds. */
const CORRECTION = 1000;

export interface CoreSiteCachedAnswer<T = unknown> {
  response: T;
  /** Whether the answer may be of any age. */
  expirationIgnored: boolean;
  /** Until when the answer is fresh, in milliseconds. Absent when that doesn't matter. */
  expirationTime?: number;
}

/** A question that the site has yet to answer. */
export interface CoreSiteQuestion {
  cacheKey?: string;
  /** Whether something has changed since it was asked, so that the answer may be old when it comes. */
  isOutdated?: boolean;
}

/** The answers that the device keeps of one site. They go with the site's database; old ones still serve when the site can't. */
export class CoreSiteCache {
  private readonly table = asyncInstance(() => CoreSites.getSiteTable<CoreSiteWSCacheRecord>(WS_CACHE_TABLE_NAME, {
    siteId: this.site.getId(),
    database: this.site.getDb(),
    config: { cachingStrategy: CoreDatabaseCachingStrategy.None },
  }));

  /** As the database has it, from the first look-up on. What is stored in the same millisecond is newer. */
  private invalidatedAt?: number;

  /** Those whose answers are on their way. */
  readonly questions = new Set<CoreSiteQuestion>();

  /** Changes of answers, one after the other: each has to see the one before. */
  private changing: Promise<void> = Promise.resolve();

  constructor(private readonly site: CoreSite) {}

  /** @param params Ready to be sent: all text, the settings among them, but without the language. */
  getCacheId(method: string, params: object): string {
    return Md5.hashStr(`${method}:${CoreUtils.sortAndStringify(params)}`);
  }

  /** @param emergency Whether the site has failed to answer. */
  async get<T>(id: string, preSets: CoreSiteWSPreSets, emergency = false): Promise<CoreSiteCachedAnswer<T>> {
    if (!preSets.getFromCache || !this.site.hasDb()) throw new CoreError('Get from cache is disabled.');

    const finding = this.find(id, preSets, emergency);
    const [entry] = this.invalidatedAt === undefined ? await Promise.all([finding, this.readInvalidationTime()]) : [await finding];
    if (!entry?.data) throw new CoreError('Cache entry not valid.');

    const storedAt = notToCome(entry.expirationTime);
    const freshSince = storedAt > this.getInvalidationTime() ? storedAt : 0;
    const expirationIgnored = !!preSets.omitExpires || !!preSets.forceOffline || !CoreNetwork.isOnline();
    const expirationTime = expirationIgnored ? undefined : freshSince + this.getExpirationDelay(preSets.updateFrequency);
    if (expirationTime !== undefined && Date.now() > this.getLastUse(freshSince, expirationTime, preSets)) {
      throw new CoreError('Cache entry is expired.');
    }

    return { response: CoreTextUtils.parseJSON<T>(entry.data, {} as T), expirationIgnored, expirationTime };
  }

  /** @param isOld Whether the answer is only for those who can't get a newer one. */
  async save(id: string, response: unknown, preSets: CoreSiteWSPreSets, isOld = false): Promise<void> {
    if (!this.site.hasDb()) return;

    const data = JSON.stringify(response); // before the first wait, while nobody else has the answer
    const { cacheKey, component, componentId } = preSets;
    const uniqueKey = preSets.uniqueCacheKey ? cacheKey : undefined;
    if (isOld && await this.isStoredFresh(uniqueKey ? { key: uniqueKey } : { id })) return; // the answer to a later question was faster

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
    await db.executeBatch([[`DELETE FROM ${WS_CACHE_TABLE_NAME} WHERE key = ?`, [uniqueKey]], [sql, params]]); // of two at once, one stays
  }

  /**
   * Changes the answers with a key, for who knows what the site would say now. They get no fresher by that.
   *
   * @param change Changes the answer, or answers another one to take its place.
   */
  async change<T>(key: string, change: (answer: T) => T | void): Promise<void> {
    this.outdate((cacheKey) => cacheKey === key);
    const changing = this.changing.then(async () => {
      for (const { id, data } of await this.table.getMany({ key })) {
        const answer = JSON.parse(data) as T;
        if (isRefusal(answer)) continue;
        const other = change(answer);
        await this.table.update({ data: JSON.stringify(other === undefined ? answer : other) }, { id });
      }
    });
    this.changing = changing.catch(() => undefined); // who asked for it is told
    await changing;
  }

  async delete(id: string, preSets: CoreSiteWSPreSets, allCacheKey = false): Promise<void> {
    if (allCacheKey) await this.table.delete({ key: preSets.cacheKey });
    else await this.table.deleteByPrimaryKey({ id });
  }

  async deleteComponent(component: string, componentId?: number | string): Promise<void> {
    if (!component) return;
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

  /** Leaves the answers as they are, as there may be hundreds of megabytes. */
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
    if (!prefix) return;
    this.outdate((cacheKey) => !!cacheKey?.startsWith(prefix));
    await this.makeOld({
      sql: 'key >= ? AND key < ?', // as LIKE would, but by the index
      sqlParams: [prefix, prefix + LAST_CHARACTER],
      js: (entry) => !!entry.key?.startsWith(prefix),
    });
  }

  getExpirationDelay(updateFrequency = CoreSiteUpdateFrequency.USUALLY): number {
    const delay = this.site.UPDATE_FREQUENCIES[updateFrequency] ?? this.site.UPDATE_FREQUENCIES[CoreSiteUpdateFrequency.USUALLY];
    return CoreNetwork.isNetworkAccessLimited() ? delay * SLOWER_ON_MOBILE_DATA : delay;
  }

  private async isStoredFresh(conditions: Partial<CoreSiteWSCacheRecord>): Promise<boolean> {
    return (await this.table.getMany(conditions)).some(({ expirationTime }) => expirationTime > this.getInvalidationTime());
  }

  private outdate(isMeant: (cacheKey?: string) => boolean): void {
    for (const question of this.questions) question.isOutdated ||= isMeant(question.cacheKey);
  }

  /** Leaves alone what is old already: each change writes the whole answer anew, and pages make the same ones old several times. */
  private async makeOld({ sql, sqlParams, js }: CoreDatabaseWhere<CoreSiteWSCacheRecord>): Promise<void> {
    await this.table.updateWhere({ expirationTime: 0 }, {
      sql: `${sql} AND expirationTime <> 0`, sqlParams, js: (entry) => js(entry) && entry.expirationTime !== 0,
    });
  }

  private async readInvalidationTime(): Promise<void> {
    const time = await this.site.getLocalSiteConfig(INVALIDATED_AT, 0);
    this.invalidatedAt ??= time; // unless everything has been made old just now
  }

  private getInvalidationTime(): number {
    return notToCome(this.invalidatedAt ?? 0);
  }

  /** Until when an answer that was fresh at some time may be given, in milliseconds. */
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
      const entries = await this.table.getMany({ key: cacheKey });
      if (entries.length) return entries.find((entry) => entry.id === id) ?? entries[0];
    }

    return (await this.table.getMany({ id }))[0]; // there is one at most, and having none is no failure
  }

  private async sumSizes(conditions?: Parameters<typeof this.table.reduce>[1]): Promise<number> {
    const size = await this.table.reduce(
      // the bytes are known without the text; its characters would have to be read
      { sql: 'SUM(octet_length(data))', js: (sum: number, entry) => sum + new Blob([entry.data]).size, jsInitialValue: 0 },
      conditions,
    );
    return size ?? 0; // no sum of no entries
  }
}

/** A time that was kept on the device; 0 for one that is still to come, as a clock has been set back since. */
function notToCome(time: number): number {
  return time > Date.now() + CORRECTION ? 0 : time;
}
