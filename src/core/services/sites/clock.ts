import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';

const STORAGE_KEY = 'siteClocks';

/** By how many milliseconds the clock of each site is ahead of the device's, by address. Sites without an entry agree with it. */
type Offsets = Record<string, number>;

/**
 * What the clocks of sites say. People set their devices as they like, and a site decides by its own clock what was first, and what
 * is over: whatever is compared with a time of a site is taken from here.
 */
export const CoreSiteClock = {
  /** Now in milliseconds, as the app keeps its records. */
  now(site: CoreSite | undefined = CoreSites.getCurrentSite()): number {
    return Date.now() + offsetOf(site);
  },

  /** Now in seconds, as sites count. */
  timestamp(site: CoreSite | undefined = CoreSites.getCurrentSite()): number {
    return CoreTimeUtils.timestamp() + Math.round(offsetOf(site) / 1000);
  },

  /**
   * When something is changed that the site has, in milliseconds: later than what the user saw of it, though the device's clock may have
   * been set back since.
   *
   * @param seen When the site's copy had been changed, in seconds.
   */
  timeOfChange(site: CoreSite, seen = 0): number {
    return Math.max(CoreSiteClock.now(site), (seen + 1) * 1000);
  },

  /**
   * Learns from an answer what the time is on its site.
   *
   * @param date The answer's `Date`: whole seconds, from some moment between question and answer.
   * @param asked When the call was sent, in milliseconds by the device's clock.
   */
  learn(siteUrl: string, date: string | null, asked: number): void {
    const time = Date.parse(date ?? '');
    const current = offsets()[siteUrl] ?? 0;
    if (Number.isNaN(time)) return; // not every site lets the app see it

    const least = time - Date.now();
    const most = time + 999 - asked;
    if (most < least) return; // the device's clock was set meanwhile
    if (current >= least && current <= most) return; // what is known still explains what the site says
    const offset = least <= 0 && most >= 0 ? 0 : Math.round((least + most) / 2);
    store({ ...offsets(), [siteUrl]: offset });
  },

  forget(siteUrl: string): void {
    store(Object.fromEntries(Object.entries(offsets()).filter(([url]) => url !== siteUrl)));
  },
};

function offsetOf(site?: CoreSite): number {
  return site ? offsets()[site.getURL()] ?? 0 : 0;
}

function offsets(): Offsets {
  return JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}') as Offsets;
}

/** Kept for starts without a connection. */
function store(changed: Offsets): void {
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(changed));
  } catch {
    // a device without room: the answer that the time came with must not get lost
  }
}
