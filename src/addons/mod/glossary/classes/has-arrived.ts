import { askSite, getEarliestArrival, hasSameWords } from '@/core/classes/arrived';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import type { AddonModGlossaryOfflineEntry } from '../services/database';
import { AddonModGlossary } from '../services/glossary';

/** So many of the newest entries are looked through. */
const NEWEST = 100;

type WrittenEntry = Pick<AddonModGlossaryOfflineEntry, 'glossaryid' | 'userid' | 'concept' | 'definition' | 'timecreated'>;

/** Whether the site has an entry that waits on the device: on a bad line, the answer gets lost after the entry has arrived. */
export async function hasArrived({ glossaryid, userid, concept, definition, timecreated }: WrittenEntry, siteId: string): Promise<boolean> {
  if (!(await CoreSites.getSite(siteId)).wsAvailable('mod_glossary_get_entries_by_date')) return false;
  const options = { siteId, limit: NEWEST, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  const newest = await askSite(async () => (await AddonModGlossary.getEntriesByDate(glossaryid, 'CREATION', options)).entries);
  const earliest = await getEarliestArrival(timecreated, siteId);
  return newest.some((entry) => (
    entry.userid === userid && entry.timecreated >= earliest && hasSameWords(entry.concept, concept) && hasSameWords(entry.definition, definition)
  ));
}
