import { askSite, getSent, isSameVersion, wordsOf } from '@/core/classes/arrived';
import { CoreFile } from '@/core/services/file';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModDataEntryAction } from '../constants';
import { AddonModData } from '../services/data';
import { AddonModDataHelper } from '../services/data-helper';
import type { AddonModDataOfflineAction } from '../services/database';
import type { AddonModDataContents, AddonModDataDatabaseRecord, AddonModDataEditItem, AddonModDataEntryRecord } from '../types';

/** An entry that the site has got, though nobody has heard so. */
export interface AddonModDataArrivedEntry {
  id: number;
  /** False when the user has gone on with it since, and may still change it on the site. */
  isLatest: boolean;
}

/** Whether the site has all of a change: on a bad line, the answer gets lost after the change has arrived. */
export async function hasArrived(
  { id: dataId, coursemodule: cmId }: AddonModDataDatabaseRecord, entry: AddonModDataEntryRecord, change: AddonModDataOfflineAction, siteId: string,
): Promise<boolean> {
  const fields = await AddonModData.getFields(dataId, { cmId, siteId });
  const before = describe(entry.contents);
  const wanted = { ...entry, id: change.entryid, contents: { ...entry.contents } }; // files wait under the id on the device
  const { contents } = await AddonModDataHelper.applyOfflineActions(wanted, [change], fields, siteId);
  const after = describe(contents);
  return fields.every(({ id }) => (before[id] ?? NOTHING) === (after[id] ?? NOTHING));
}

/** The user's own entries on the site that came of new ones on the device, by their ids there. To be asked before anything is sent. */
export async function findArrived(
  database: AddonModDataDatabaseRecord, actions: AddonModDataOfflineAction[], siteId: string,
): Promise<Map<number, AddonModDataArrivedEntry>> {
  const userId = (await CoreSites.getSite(siteId)).getUserId();
  const doubtful = actions.filter(({ action, sentat }) => action === AddonModDataEntryAction.ADD && sentat);
  const arrived = new Map<number, AddonModDataArrivedEntry>();
  await Promise.all([...new Set(doubtful.map(({ groupid }) => groupid))].map(async (groupId) => {
    const options = { groupId, cmId: database.coursemodule, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const earliest = Math.min(...doubtful.filter(({ groupid }) => groupid === groupId).map((change) => getSent(change)?.since ?? change.sentat!));
    const newest = (await askSite(async () => {
      const found: AddonModDataEntryRecord[] = [];
      for (let page = 0; ; page++) { // others go on meanwhile
        const { entries, totalcount } = await AddonModData.getEntries(database.id, { ...options, page });
        found.push(...entries);
        if (!entries.length || found.length >= totalcount || entries.some(({ timecreated }) => timecreated < earliest)) return found; // the rest is older
      }
    })).filter(({ userid }) => userid === userId);
    for (const change of doubtful.filter(({ groupid }) => groupid === groupId)) {
      const { since, versions } = getSent<AddonModDataEditItem[]>(change) ?? { since: change.sentat!, versions: [] };
      const find = async (fields: AddonModDataEditItem[]): Promise<AddonModDataEntryRecord[]> => (await Promise.all(newest.map(async (entry) => (
        entry.timecreated >= since && await hasArrived(database, entry, { ...change, fields }, siteId) ? [entry] : []
      )))).flat();
      const [latest] = await find(change.fields);
      const entry = latest ?? (await Promise.all(versions.map(find))).flat().find(({ canmanageentry }) => canmanageentry);
      if (!entry) continue;
      newest.splice(newest.indexOf(entry), 1); // somebody may have entered the same twice
      // the same words may have another link or picture now
      const isUnchanged = versions.every((fields) => isSameVersion(withoutFiles(fields), withoutFiles(change.fields)));
      arrived.set(change.entryid, { id: entry.id, isLatest: entry === latest && (isUnchanged || !entry.canmanageentry) });
    }
  }));
  return arrived;
}

const withoutFiles = (fields: AddonModDataEditItem[]): AddonModDataEditItem[] =>
  fields.filter(({ value }) => CoreTextUtils.parseJSON<{ offline?: number } | null>(value, null)?.offline === undefined);

/** What somebody has entered in each field, however it is written. */
function describe(contents: AddonModDataContents): Record<number, string | undefined> {
  return Object.fromEntries(Object.entries(contents).map(([id, { content, content1, content2, content3, content4, files = [] } = {}]) => [
    id, JSON.stringify([[content, content1, content2, content3, content4].map(simplify), files.map((file) => CoreFile.getFileName(file)).filter(isOwn)]),
  ]));
}

/** Sites write numbers in their own way. */
function simplify(value: unknown): string {
  const words = wordsOf(String(value ?? ''));
  return words && !isNaN(Number(words)) ? String(Number(words)) : words;
}

/** The site adds small copies of pictures. */
const isOwn = (name?: string): boolean => !name?.startsWith('thumb_');

const NOTHING = JSON.stringify([['', '', '', '', ''], []]);
