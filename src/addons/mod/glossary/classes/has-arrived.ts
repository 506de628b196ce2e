import {
  askSite,
  confirm,
  getSent,
  hasSameLine,
  hasSameWords,
  isOther,
  isSameVersion,
  type Sent,
} from '@/core/classes/arrived';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { ADDON_MOD_GLOSSARY_OFFLINE_TABLE, type AddonModGlossaryOfflineEntry } from '../services/database';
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
 *
 * @param written With `timecreated` when it waits on the device.
 */
export async function findArrived(
  written: AddonModGlossaryWrittenEntry &
    Pick<AddonModGlossaryOfflineEntry, 'glossaryid' | 'userid'> &
    Partial<Pick<AddonModGlossaryOfflineEntry, 'timecreated'>>,
  sent: Sent<AddonModGlossaryVersion> | undefined,
  siteId: string,
): Promise<AddonModGlossaryArrivedEntry | undefined> {
  const { glossaryid, userid, timecreated } = written;
  if (!sent || !(await CoreSites.getSite(siteId)).wsAvailable('mod_glossary_get_entries_by_date')) return undefined;
  const fresh = { siteId, readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN };
  const newest = await askSite(
    async () => (await AddonModGlossary.getEntriesByDate(glossaryid, 'CREATION', { ...fresh, limit: NEWEST })).entries,
  );
  const { versions } = sent;
  const latest = toVersion(written);
  const isOf = (version: AddonModGlossaryVersion, entry: AddonModGlossaryEntry) =>
    isVersion(entry, userid, sent, version);
  // of equal ones, the newest are left to what was sent later, as it can't be an older one
  const found = newest.findLast((entry) => [latest, ...versions].some((version) => isOf(version, entry)));
  if (!found) return undefined;
  const same = isOf(latest, found) ? found : undefined;
  await confirm(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, found.id, siteId, { timecreated });
  // entries are recognized by their words, but the user may since have changed something else, such as a file
  if (same && versions.every((version) => isSameVersion(version, latest))) return { id: same.id, isLatest: true };

  // one that was deleted since only has to be found
  if (!latest.definition) return { id: found.id, isLatest: false };
  const [answer] = await askSite(async () => [await AddonModGlossary.getEntry(found.id, fresh)]);
  if (answer?.permissions?.canupdate && (await AddonModGlossary.canUpdateEntries(siteId)))
    return { id: found.id, isLatest: false };
  // the site keeps the earlier version, and may have got the latest one as another entry
  const other = same ?? newest.findLast((entry) => isOf(latest, entry));
  if (other) await confirm(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, other.id, siteId, { timecreated });
  return other && { id: other.id, isLatest: true };
}

/** Whether an entry of the site is one that still waits here, as nobody knows yet that it has arrived. */
export function isWaiting(entry: AddonModGlossaryEntry, waiting: AddonModGlossaryOfflineEntry): boolean {
  const sent = getSent<AddonModGlossaryVersion>(waiting);
  return !!sent?.versions.some((version) => isVersion(entry, waiting.userid, sent, version));
}

const isVersion = (
  entry: AddonModGlossaryEntry,
  userId: number,
  sent: Sent<AddonModGlossaryVersion>,
  { concept, definition }: AddonModGlossaryVersion,
): boolean =>
  entry.userid === userId &&
  entry.timecreated >= sent.since &&
  !isOther(sent, ADDON_MOD_GLOSSARY_OFFLINE_TABLE, entry.id) &&
  hasSameLine(entry.concept, concept) &&
  hasSameWords(entry.definition, definition);
