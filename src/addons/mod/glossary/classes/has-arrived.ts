import { askSite, hasSameLine, hasSameWords, isSameVersion, type Sent } from '@/core/classes/arrived';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import type { AddonModGlossaryOfflineEntry } from '../services/database';
import { AddonModGlossary } from '../services/glossary';
import { type AddonModGlossaryVersion, type AddonModGlossaryWrittenEntry, toVersion } from '../services/glossary-offline';

/** So many of the newest entries are looked through. */
const NEWEST = 100;

/** An entry that the site has got, though nobody has heard so. */
export interface AddonModGlossaryArrivedEntry {
  id: number;
  /** False when the user has gone on with it since, and may still change it on the site. */
  isLatest: boolean;
}

/** What has become of an entry that the site may have got: on a bad line, the answer gets lost after the entry has arrived. */
export async function findArrived(
  written: AddonModGlossaryWrittenEntry & Pick<AddonModGlossaryOfflineEntry, 'glossaryid' | 'userid'>,
  sent: Sent<AddonModGlossaryVersion> | undefined, siteId: string,
): Promise<AddonModGlossaryArrivedEntry | undefined> {
  const { glossaryid, userid } = written;
  if (!sent || !(await CoreSites.getSite(siteId)).wsAvailable('mod_glossary_get_entries_by_date')) return undefined;
  const fresh = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  const newest = await askSite(async () => (await AddonModGlossary.getEntriesByDate(glossaryid, 'CREATION', { ...fresh, limit: NEWEST })).entries);
  const { since, versions } = sent;
  const find = ({ concept, definition }: AddonModGlossaryVersion) => newest.find((entry) => (
    entry.userid === userid && entry.timecreated >= since && hasSameLine(entry.concept, concept) && hasSameWords(entry.definition, definition)
  ));

  const latest = toVersion(written);
  const same = find(latest);
  if (same && versions.every((version) => isSameVersion(version, latest))) return { id: same.id, isLatest: true }; // words don't tell all of it

  const found = same ?? versions.map(find).find((entry) => entry);
  const [answer] = found ? await askSite(async () => [await AddonModGlossary.getEntry(found.id, fresh)]) : [];
  if (found && answer?.permissions?.canupdate) return { id: found.id, isLatest: false };
  return same && { id: same.id, isLatest: true };
}
