import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModGlossaryOfflineEntry } from '../services/database';
import { AddonModGlossary } from '../services/glossary';

/** So many of the newest entries are looked through. */
const NEWEST = 100;

/** Whether the site has an entry that waits on the device: on a bad line, the answer gets lost after the entry has arrived. */
export async function hasArrived({ glossaryid, userid, concept, definition }: AddonModGlossaryOfflineEntry, siteId: string): Promise<boolean> {
  if (!(await CoreSites.getSite(siteId)).wsAvailable('mod_glossary_get_entries_by_date')) return false;
  const options = { siteId, limit: NEWEST, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  try {
    const { entries } = await AddonModGlossary.getEntriesByDate(glossaryid, 'CREATION', options);
    return entries.some((entry) => entry.userid === userid && entry.concept === concept && textOf(entry.definition) === textOf(definition));
  } catch (error) {
    if (!CoreUtils.isWebServiceError(error)) throw error;
    return false; // the site decides when it gets the entry
  }
}

/** What somebody has written, however the site shows it. */
const textOf = (html: string): string => CoreTextUtils.cleanTags(html).replace(/\s/g, '');
