// On a bad line, the site's answer gets lost after a change has arrived, and the app keeps the change to send it later. It must not be there
// twice then: what tells is what the site has now.
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';

/** For so long the app may have waited for the site before it kept a change, in milliseconds. */
export const PATIENCE = 5 * 60 * 1000;

/** Sites show them as pictures. */
const SMILEYS = /[:;]-?[()DPpX|/\]]|[8B^]-[)o]/g;

/**
 * What the site has now; nothing when the user may not look. Who may not look may still write: the site decides when it gets the change.
 *
 * @param ask Without stored answers.
 */
export async function askSite<T>(ask: () => Promise<T[]>): Promise<T[]> {
  try {
    return await ask();
  } catch (error) {
    if (!CoreUtils.isWebServiceError(error)) throw error;
    return [];
  }
}

/** What somebody has written, however the site or an editor writes it. */
export const wordsOf = (html?: string | null): string => CoreTextUtils.cleanTags(html).replace(SMILEYS, '').replace(/\s/g, '');

export function hasSameWords(first?: string | null, second?: string | null): boolean {
  const words = wordsOf(first);
  if (words !== wordsOf(second)) return false;
  return !!words || CoreTextUtils.cleanTags(first).trim() === CoreTextUtils.cleanTags(second).trim(); // smileys alone may be different ones
}

/** Now in seconds, by the clock of the site: nothing that is sent now can have been there before. */
export async function getSendingTime(siteId?: string): Promise<number> {
  return Math.floor(CoreSiteClock.now(await CoreSites.getSite(siteId)) / 1000);
}

/**
 * The earliest time, in seconds by the clock of the site, at which a change can have arrived there.
 *
 * @param keptAt When the device has kept it, in milliseconds.
 */
export async function getEarliestArrival(keptAt: number, siteId: string): Promise<number> {
  return (keptAt - PATIENCE + CoreSiteClock.now(await CoreSites.getSite(siteId)) - Date.now()) / 1000;
}
