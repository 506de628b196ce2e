import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';

const STORAGE_KEY = 'siteClocks';

/**
 * How far the clock of each site is ahead of that of the device, in milliseconds, by the site's address. Sites without
 * an entry have the same time.
 */
type Offsets = Record<string, number>;

/**
 * The times on the clocks of sites. The clock of a device may be wrong, and a site uses its own clock to decide what is
 * newer or over. So everything that is compared with a time of a site must come from here.
 */
export const CoreSiteClock = {
  /** The current time in milliseconds, as the app stores it. */
  now(site: CoreSite | undefined = CoreSites.getCurrentSite()): number {
    return Date.now() + offsetOf(site);
  },

  /** The current time in seconds, as sites store it. */
  timestamp(site: CoreSite | undefined = CoreSites.getCurrentSite()): number {
    return CoreTimeUtils.timestamp() + Math.round(offsetOf(site) / 1000);
  },

  /**
   * The time for a change of something that is on the site, in milliseconds. It is always later than the last change
   * that the user has seen, even if the device's clock was set back since.
   *
   * @param seen The time of that last change, in seconds.
   */
  timeOfChange(site: CoreSite, seen = 0): number {
    return Math.max(CoreSiteClock.now(site), (seen + 1) * 1000);
  },

  /**
   * Computes the time on a site from one of its answers.
   *
   * @param date The `Date` header of the answer. It has whole seconds, and lies between the request and the answer.
   * @param asked The time at which the request was sent, in milliseconds by the device's clock.
   */
  learn(siteUrl: string, date: string | null, asked: number): void {
    const time = Date.parse(date ?? '');
    const current = offsets()[siteUrl] ?? 0;
    // some sites don't let the app read this header
    if (Number.isNaN(time)) return;

    const least = time - Date.now();
    const most = time + 999 - asked;
    // the device's clock was changed between the request and the answer
    if (most < least) return;
    // the known difference fits this answer, so it stays
    if (current >= least && current <= most) return;
    const offset = least <= 0 && most >= 0 ? 0 : Math.round((least + most) / 2);
    store({ ...offsets(), [siteUrl]: offset });
  },

  forget(siteUrl: string): void {
    store(Object.fromEntries(Object.entries(offsets()).filter(([url]) => url !== siteUrl)));
  },
};

function offsetOf(site?: CoreSite): number {
  return site ? (offsets()[site.getURL()] ?? 0) : 0;
}

function offsets(): Offsets {
  return JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}') as Offsets;
}

/** Stores the differences, so that they are known when the app starts without a connection. */
function store(changed: Offsets): void {
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(changed));
  } catch {
    // the device may be full, and that must not make the caller lose the site's answer
  }
}
