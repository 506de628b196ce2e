import { askSite, getSent, hasSameLine, hasSameWords, isSameVersion, type Sent } from '@/core/classes/arrived';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import type { AddonModGlossaryOfflineEntry } from '../services/database';
import { AddonModGlossary } from '../services/glossary';
import {
  type AddonModGlossaryVersion,
  type AddonModGlossaryWrittenEntry,
  toVersion,
} from '../services/glossary-offline';
import type { AddonModGlossaryEntry } from '../types';

/** How many of the newest entries are searched. */
const NEWEST = 100;

/** An entry that the site has got, although its answer was lost on a bad line. */
export interface AddonModGlossaryArrivedEntry {
  id: number;
  /**
   * False if the entry has to be updated: the user has changed it after it was sent, and may still change it on the
   * site.
   */
  isLatest: boolean;
}

/**
 * Finds an entry on the site that was sent without an answer: on a bad line, the answer may be lost after the entry has
 * arrived.
 */
export async function findArrived(
  written: AddonModGlossaryWrittenEntry & Pick<AddonModGlossaryOfflineEntry, 'glossaryid' | 'userid'>,
  sent: Sent<AddonModGlossaryVersion> | undefined,
  siteId: string,
): Promise<AddonModGlossaryArrivedEntry | undefined> {
  const { glossaryid, userid } = written;
  if (!sent || !(await CoreSites.getSite(siteId)).wsAvailable('mod_glossary_get_entries_by_date')) return undefined;
  const fresh = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  const newest = await askSite(
    async () => (await AddonModGlossary.getEntriesByDate(glossaryid, 'CREATION', { ...fresh, limit: NEWEST })).entries,
  );
  const { since, versions } = sent;
  const find = (version: AddonModGlossaryVersion) => newest.find((entry) => isVersion(entry, userid, since, version));

  const latest = toVersion(written);
  const same = find(latest);
  // entries are recognized by their words, but the user may since have changed something else, such as a file
  if (same && versions.every((version) => isSameVersion(version, latest))) return { id: same.id, isLatest: true };

  const found = same ?? versions.map(find).find((entry) => entry);
  // one that was deleted since only has to be found
  if (!found || !latest.definition) return found && { id: found.id, isLatest: false };
  const [answer] = await askSite(async () => [await AddonModGlossary.getEntry(found.id, fresh)]);
  if (answer?.permissions?.canupdate) return { id: found.id, isLatest: false };
  return same && { id: same.id, isLatest: true };
}

/** Whether an entry of the site is one that still waits here, as nobody knows yet that it has arrived. */
export function isWaiting(entry: AddonModGlossaryEntry, waiting: AddonModGlossaryOfflineEntry): boolean {
  const { since, versions } = getSent<AddonModGlossaryVersion>(waiting) ?? { since: 0, versions: [] };
  return versions.some((version) => isVersion(entry, waiting.userid, since, version));
}

const isVersion = (
  entry: AddonModGlossaryEntry,
  userId: number,
  since: number,
  { concept, definition }: AddonModGlossaryVersion,
): boolean =>
  entry.userid === userId &&
  entry.timecreated >= since &&
  hasSameLine(entry.concept, concept) &&
  hasSameWords(entry.definition, definition);
