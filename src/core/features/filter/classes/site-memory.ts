import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreNetwork } from '@/core/services/network';
import { CoreEvents } from '@/core/singletons/events';

interface Entry<T> {
  value: T;
  time: number;
}

/** Keeps answers of sites in memory for as long as a stored answer would count as fresh. */
export class CoreFilterSiteMemory<T> {
  private readonly sites = new Map<string, Map<string, Entry<T>>>();

  constructor() {
    CoreEvents.onMultiple([CoreEvents.WS_CACHE_INVALIDATED, CoreEvents.SITE_STORAGE_DELETED], (data) => {
      this.sites.delete(data?.siteId ?? '');
    });
  }

  /** The value, if it isn't too old. Without a connection, values of any age are answered. */
  get(site: CoreSite, key: string): T | undefined {
    const entry = this.sites.get(site.getId())?.get(key);
    const life = site.getExpirationDelay(CoreSiteUpdateFrequency.RARELY);
    return entry && (!CoreNetwork.isOnline() || Date.now() <= entry.time + life) ? entry.value : undefined;
  }

  /** Keeps a value and answers it. */
  set(site: CoreSite, key: string, value: T): T {
    const id = site.getId();
    const entries = this.sites.get(id) ?? new Map<string, Entry<T>>();
    this.sites.set(id, entries.set(key, { value, time: Date.now() }));
    return value;
  }

  delete(site: CoreSite, key: string): void {
    this.sites.get(site.getId())?.delete(key);
  }
}
