import { Injectable } from '@angular/core';
import { beginSending, type Sent } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, type CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreXAPIAgent, type CoreXAPIAgentData } from '../classes/agent';
import { CoreXAPIIRI } from '../classes/iri';
import { STATE_DELETED } from '../constants';
import { CoreXAPIOffline, type CoreXAPIOfflineSaveOptions, type CoreXAPIStateOptions } from './offline';

export { STATE_DELETED };

const ACTIVITY = 'activity';

export interface CoreXAPIPostOptions extends CoreXAPIOfflineSaveOptions {
  /** Whether to store it without trying, because something older waits. */
  offline?: boolean;
}

export type CoreXAPIPostStateOptions = CoreXAPIPostOptions & Pick<CoreXAPIStateOptions, 'registration'>;

export interface CoreXAPIGetStateOptions extends CoreXAPIStateOptions {
  /** The component to which the stored answer belongs. */
  appComponent?: string;
  appComponentId?: string | number;
  readingStrategy?: CoreSitesReadingStrategy;
}

interface StateChange {
  component: string;
  activityId: string;
  stateId: string;
  /** Empty if the state is deleted. */
  state: string | null;
  options: CoreXAPIPostStateOptions;
  send(neighbours: Neighbours): Promise<void>;
}

/** A state on its way to the site, or to what waits. */
interface Leaving {
  /** Empty if it is being deleted. */
  state: string | null;
  /** Settles when it has arrived, waits, or was refused. */
  done?: Promise<boolean>;
}

/** Tells a state of those that leave before and after it. */
interface Neighbours {
  isNewest(): boolean;
  /** Resolved when no older state can arrive any more. */
  whenOlderDone(): Promise<unknown>;
}

/** Tells sites what people do in contents, and how far they are. */
@Injectable({ providedIn: 'root' })
export class CoreXAPIProvider {
  protected readonly ROOT_CACHE_KEY = 'CoreXAPI:';
  /** The newest state of each kind that is on its way. */
  private readonly leaving = new Map<string, Leaving>();
  private readonly logger = CoreLogger.getInstance('CoreXAPIProvider');

  async canPostStatements(siteId?: string): Promise<boolean> {
    return this.canPostStatementsInSite(await CoreSites.getSite(siteId));
  }

  canPostStatementsInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('core_xapi_statement_post');
  }

  getUrl(value: string | number, type?: string, siteId?: string): Promise<string> {
    return CoreXAPIIRI.generate(value, type, siteId);
  }

  /**
   * Answers whether they were sent; else they wait on the device. They are stored before they are sent, as the system may
   * end the app at any time.
   */
  async postStatements(
    contextId: number,
    component: string,
    statements: string,
    options: CoreXAPIPostOptions = {},
  ): Promise<boolean> {
    const { offline, siteId = CoreSites.getCurrentSiteId() } = options;
    const store = (sent?: Sent<null>): Promise<number | undefined> =>
      CoreXAPIOffline.saveStatements(contextId, component, statements, { ...options, siteId }, sent);
    if (offline || !CoreNetwork.isOnline()) {
      await store();
      return false;
    }

    // results never change, so there are no versions to tell apart
    const sent = await beginSending(null, siteId);
    // if the device is full, they can still be sent
    const row = CoreUtils.ignoreErrors(store(sent));
    return CoreXAPIOffline.whileSending({ siteId, contextId, row }, async () => {
      const id = await row;
      const forget = async (): Promise<void> => {
        if (id !== undefined) await CoreUtils.ignoreErrors(CoreXAPIOffline.deleteStatements(id, siteId));
      };
      try {
        await this.postStatementsOnline(component, statements, siteId);
      } catch (error) {
        if (!CoreUtils.isWebServiceError(error)) {
          if (id === undefined) await store(sent);
          return false;
        }
        await forget();
        throw error;
      }
      await CoreUtils.ignoreErrors(CoreXAPIOffline.noteOtherStatements(contextId, statements, id, siteId));
      await forget();
      return true;
    });
  }

  async postStatementsOnline(component: string, statements: string, siteId?: string): Promise<unknown> {
    const params = { component, requestjson: statements };
    // the site answers something about each statement
    return (await CoreSites.getSite(siteId)).write('core_xapi_statement_post', params, {
      membersExpected: { 0: 'any' },
    });
  }

  /** Answers whether it was sent; else it waits on the device. */
  async postState(
    component: string,
    activityId: string,
    agent: object,
    stateId: string,
    stateData: string,
    options: CoreXAPIPostStateOptions = {},
  ): Promise<boolean> {
    const send = async (): Promise<void> => {
      const isKept = await this.postStateOnline(
        component,
        activityId,
        JSON.stringify(agent),
        stateId,
        stateData,
        options,
      );
      // with this error, the state is stored on the device and sent again later
      if (!isKept) throw new CoreError('The site has not kept the state.');
    };
    return this.changeState({ component, activityId, stateId, state: stateData, options, send });
  }

  async postStateOnline(
    component: string,
    activityId: string,
    agent: string,
    stateId: string,
    stateData: string,
    { registration, siteId }: CoreXAPIStateOptions = {},
  ): Promise<boolean> {
    const params = { component, activityId, agent, stateId, stateData, registration: registration ?? undefined };
    const site = await CoreSites.getSite(siteId);
    const isKept = await site.write<boolean>('core_xapi_post_state', params, { typeExpected: 'boolean' });
    if (isKept) await this.rememberState(component, activityId, stateId, stateData, { registration, siteId });
    return isKept;
  }

  /** Answers whether the site was told; else that waits on the device. */
  async deleteState(
    component: string,
    activityId: string,
    agent: object,
    stateId: string,
    options: CoreXAPIPostStateOptions = {},
  ): Promise<boolean> {
    const { registration = null, siteId } = options;
    const send = async ({ isNewest }: Neighbours): Promise<void> => {
      await this.deleteStateOnline(component, activityId, JSON.stringify(agent), stateId, options);
      const itemId = await this.getItemId(activityId, siteId);
      // a later state may have been stored meanwhile
      if (itemId !== undefined && isNewest())
        await CoreUtils.ignoreErrors(
          CoreXAPIOffline.deleteStates(component, { itemId, stateId, registration, siteId }),
        );
    };
    return this.changeState({ component, activityId, stateId, state: null, options, send });
  }

  async deleteStateOnline(
    component: string,
    activityId: string,
    agent: string,
    stateId: string,
    { registration, siteId }: CoreXAPIStateOptions = {},
  ): Promise<boolean> {
    const params = { component, activityId, agent, stateId, registration: registration ?? undefined };
    const site = await CoreSites.getSite(siteId);
    const isDeleted = await site.write<boolean>('core_xapi_delete_state', params, { typeExpected: 'boolean' });
    if (isDeleted) await this.rememberState(component, activityId, stateId, null, { registration, siteId });
    return isDeleted;
  }

  /** What waits on the device, or is on its way, is newer than what the site has. */
  async getState(
    component: string,
    itemId: number,
    stateId: string,
    options: CoreXAPIGetStateOptions = {},
  ): Promise<string | null> {
    const activityId = await CoreXAPIIRI.generate(itemId, ACTIVITY, options.siteId);
    const leaving = this.leaving.get(leavingKey(component, activityId, stateId, options));
    if (leaving) return leaving.state;
    // rejects if no state waits on the device
    const stored = await CoreXAPIOffline.getState(component, itemId, stateId, options).catch(() => undefined);
    if (!stored) return this.getStateFromServer(component, itemId, stateId, options);
    return stored.statedata && stored.statedata !== STATE_DELETED ? stored.statedata : null;
  }

  async getStateFromServer(
    component: string,
    itemId: number,
    stateId: string,
    options: CoreXAPIGetStateOptions = {},
  ): Promise<string | null> {
    const { registration, appComponent, appComponentId, readingStrategy } = options;
    const site = await CoreSites.getSite(options.siteId);
    const state = await site.read(
      'core_xapi_get_state',
      {
        component,
        activityId: await CoreXAPIIRI.generate(itemId, ACTIVITY, site.getId()),
        agent: this.getAgent(site),
        stateId,
        registration: registration ?? undefined,
      },
      {
        // the user may have no state yet
        responseExpected: false,
        cacheKey: this.getStateCacheKey(site.getURL(), component, itemId, stateId, registration),
        component: appComponent,
        componentId: appComponentId,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    return typeof state === 'string' ? state : null;
  }

  /** The states that the site has got since then. */
  async getStatesSince(
    component: string,
    itemId: number,
    { registration, since, siteId }: CoreXAPIStateOptions & { since?: number } = {},
  ): Promise<unknown[]> {
    const site = await CoreSites.getSite(siteId);
    return site.write('core_xapi_get_states', {
      component,
      activityId: await CoreXAPIIRI.generate(itemId, ACTIVITY, site.getId()),
      agent: this.getAgent(site),
      registration: registration ?? undefined,
      since: since ? String(Math.floor(since / 1000)) : undefined,
    });
  }

  async invalidateState(
    component: string,
    itemId: number,
    stateId: string,
    { registration, siteId }: CoreXAPIStateOptions = {},
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getStateCacheKey(site.getURL(), component, itemId, stateId, registration));
  }

  getStateCacheKey(
    siteUrl: string,
    component: string,
    itemId: number,
    stateId: string,
    registration?: string | null,
  ): string {
    // the address is not needed, as each account has a cache of its own
    return `${this.ROOT_CACHE_KEY}state:${component}:${itemId}:${stateId}:${registration ?? ''}`;
  }

  /**
   * Updates the stored answer with the state that the site has just got. If the connection is lost, the user then goes
   * on from that state, and not from an older one.
   */
  private async rememberState(
    component: string,
    activityId: string,
    stateId: string,
    state: string | null,
    { registration, siteId }: CoreXAPIStateOptions,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const itemId = await this.getItemId(activityId, siteId);
    if (itemId === undefined) return;
    const key = this.getStateCacheKey(site.getURL(), component, itemId, stateId, registration);
    // the site has the state, so an error of the stored copy is ignored
    await CoreUtils.ignoreErrors(site.changeInCache<string | null>(key, () => state));
  }

  private getAgent(site: CoreSite): string {
    const agent: CoreXAPIAgentData = CoreXAPIAgent.createFromSite(site).getData();
    return JSON.stringify(agent);
  }

  /** Lets `getState` know a state until the site has it, or it waits on the device. Answers whether it was sent. */
  private async changeState(change: StateChange): Promise<boolean> {
    const key = leavingKey(change.component, change.activityId, change.stateId, change.options);
    const older = this.leaving.get(key)?.done;
    const leaving: Leaving = { state: change.state };
    this.leaving.set(key, leaving);
    const isNewest = (): boolean => this.leaving.get(key) === leaving;
    leaving.done = this.sendOrStoreState(change, { isNewest, whenOlderDone: () => Promise.allSettled([older]) });
    try {
      return await leaving.done;
    } finally {
      if (isNewest()) this.leaving.delete(key);
    }
  }

  private async sendOrStoreState(change: StateChange, neighbours: Neighbours): Promise<boolean> {
    const { offline, siteId = CoreSites.getCurrentSiteId() } = change.options;
    const { isNewest, whenOlderDone } = neighbours;
    if (offline || !CoreNetwork.isOnline()) {
      await this.storeState(change);
      return false;
    }
    // on a bad line, an older state could arrive after this one, and take its place
    await whenOlderDone();
    if (!isNewest()) return true;
    try {
      const contextId = await this.getItemId(change.activityId, siteId);
      await CoreXAPIOffline.whileSending({ siteId, contextId }, () => change.send(neighbours));
      return true;
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      // a newer state leaves next, or has been stored, and this one must not take its place
      if (!isNewest()) return true;
      await this.storeState(change, error);
      return false;
    }
  }

  /** @param failure Why the state was not sent. Thrown if even the device can't keep it. */
  private async storeState(
    { component, activityId, stateId, state, options }: StateChange,
    failure?: unknown,
  ): Promise<void> {
    const [action, what] = state === null ? ['delete', 'a DELETED xAPI state'] : ['post', 'xAPI state'];
    try {
      const itemId = await this.getItemId(activityId, options.siteId);
      if (itemId === undefined) throw new CoreError(`Invalid activity ID sent to xAPI ${action} state.`);
      await CoreXAPIOffline.saveState(component, itemId, stateId, state ?? STATE_DELETED, options);
    } catch (error) {
      this.logger.error(`Error storing ${what} in offline storage.`, error);
      throw failure ?? error;
    }
  }

  private async getItemId(activityId: string, siteId?: string): Promise<number | undefined> {
    const value = await CoreXAPIIRI.extract(activityId, ACTIVITY, siteId);
    return /^\d+$/.test(value) ? Number(value) : undefined;
  }
}

const leavingKey = (
  component: string,
  activityId: string,
  stateId: string,
  { registration = null, siteId = CoreSites.getCurrentSiteId() }: CoreXAPIStateOptions,
): string => JSON.stringify([siteId, component, activityId, stateId, registration]);

export const CoreXAPI = makeSingletonProxy(CoreXAPIProvider);
