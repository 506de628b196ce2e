import { askSite, confirm, getSent, isOther, isSameVersion, type Sent, wordsOf } from '@/core/classes/arrived';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFile } from '@/core/services/file';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModDataEntryAction } from '../constants';
import { AddonModData } from '../services/data';
import { AddonModDataHelper } from '../services/data-helper';
import { ADDON_MOD_DATA_ENTRIES_TABLE, type AddonModDataOfflineAction } from '../services/database';
import type {
  AddonModDataContents,
  AddonModDataDatabaseRecord,
  AddonModDataEditItem,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
} from '../types';

/** An entry that the site has received, although its answer was lost. */
export interface AddonModDataArrivedEntry {
  id: number;
  /** False if the user has changed the entry on the device since then, and can still change it on the site. */
  isLatest: boolean;
}

/**
 * Whether the site has received a change completely. With a bad connection, the answer may have been lost after the
 * change had arrived.
 */
export async function hasArrived(
  { id: dataId, coursemodule: cmId }: AddonModDataDatabaseRecord,
  entry: AddonModDataEntryRecord,
  change: AddonModDataOfflineAction,
  siteId: string,
): Promise<boolean> {
  return hasContents(entry, change, await AddonModData.getFields(dataId, { cmId, siteId }), siteId);
}

async function hasContents(
  entry: AddonModDataEntryRecord,
  change: AddonModDataOfflineAction,
  fields: AddonModDataFieldRecord[],
  siteId: string,
): Promise<boolean> {
  const before = describe(entry.contents);
  // the files that were to be sent are stored under the entry's id on the device
  const wanted = { ...entry, id: change.entryid, contents: { ...entry.contents } };
  const { contents } = await AddonModDataHelper.applyOfflineActions(wanted, [change], fields, siteId);
  const after = describe(contents);
  return fields.every(({ id }) => (before[id] ?? NOTHING) === (after[id] ?? NOTHING));
}

/**
 * Looks for new entries that were sent without getting an answer. Answers those that the site has received, by their
 * ids on the device. Must be called before anything is sent, as that would create further entries.
 */
export async function findArrived(
  database: AddonModDataDatabaseRecord,
  actions: AddonModDataOfflineAction[],
  siteId: string,
): Promise<Map<number, AddonModDataArrivedEntry>> {
  const userId = (await CoreSites.getSite(siteId)).getUserId();
  const doubtful = actions.filter(({ action, sentat }) => action === AddonModDataEntryAction.ADD && sentat);
  const arrived = new Map<number, AddonModDataArrivedEntry>();
  await Promise.all(
    [...new Set(doubtful.map(({ groupid }) => groupid))].map(async (groupId) => {
      const options = {
        groupId,
        cmId: database.coursemodule,
        siteId,
        readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      };
      const earliest = Math.min(
        ...doubtful
          .filter(({ groupid }) => groupid === groupId)
          .map((change) => getSent(change)?.since ?? change.sentat!),
      );
      const newest = (
        await askSite(async () => {
          const found: AddonModDataEntryRecord[] = [];
          // other users may have added entries since, so those of this user can be on any page
          for (let page = 0; ; page++) {
            const { entries, totalcount } = await AddonModData.getEntries(database.id, { ...options, page });
            found.push(...entries);
            // the entries of the next pages are older
            if (
              !entries.length ||
              found.length >= totalcount ||
              entries.some(({ timecreated }) => timecreated < earliest)
            )
              return found;
          }
        })
      )
        .filter(({ userid }) => userid === userId)
        // of equal ones, the newest are left to what was sent later, as it can't be an older one
        .sort((first, second) => first.id - second.id);
      for (const change of doubtful.filter(({ groupid }) => groupid === groupId)) {
        const { dataid, entryid } = change;
        const sent: Sent<AddonModDataEditItem[]> = getSent(change) ?? { since: change.sentat!, versions: [] };
        for (const entry of newest) {
          const { id, canmanageentry } = entry;
          if (!canBe(entry, sent)) continue;
          const [isSame, ...isEarlier] = await Promise.all(
            [change.fields, ...sent.versions].map((fields) =>
              hasArrived(database, entry, { ...change, fields }, siteId),
            ),
          );
          if (!isSame && !(canmanageentry && isEarlier.includes(true))) continue;
          await confirm(ADDON_MOD_DATA_ENTRIES_TABLE, id, siteId, { dataid, entryid });
          // each entry on the site is only used once, as the user may have added two equal ones
          newest.splice(newest.indexOf(entry), 1);
          // Only words were compared so far, so a link or a picture in a text may have changed since.
          const isUnchanged = sent.versions.every((fields) =>
            isSameVersion(withoutFiles(fields), withoutFiles(change.fields)),
          );
          arrived.set(entryid, { id, isLatest: isSame && (isUnchanged || !canmanageentry) });
          break;
        }
      }
    }),
  );
  return arrived;
}

/** Whether an entry of the site is a new one that still waits here, as nobody knows yet that it has arrived. */
export async function isWaiting(
  entry: AddonModDataEntryRecord,
  change: AddonModDataOfflineAction,
  fields: AddonModDataFieldRecord[],
  site: CoreSite,
): Promise<boolean> {
  const sent = getSent<AddonModDataEditItem[]>(change);
  if (!sent || entry.userid !== site.getUserId() || !canBe(entry, sent)) return false;
  const checks = sent.versions.map((version) =>
    hasContents(entry, { ...change, fields: version }, fields, site.getId()),
  );
  return (await Promise.all(checks)).includes(true);
}

const canBe = ({ id, timecreated }: AddonModDataEntryRecord, sent: Sent<unknown>): boolean =>
  timecreated >= sent.since && !isOther(sent, ADDON_MOD_DATA_ENTRIES_TABLE, id);

const withoutFiles = (fields: AddonModDataEditItem[]): AddonModDataEditItem[] =>
  fields.filter(
    ({ value }) => CoreTextUtils.parseJSON<{ offline?: number } | null>(value, null)?.offline === undefined,
  );

/** The values of each field, in a form that can be compared. */
function describe(contents: AddonModDataContents): Record<number, string | undefined> {
  return Object.fromEntries(
    Object.entries(contents).map(([id, { content, content1, content2, content3, content4, files = [] } = {}]) => [
      id,
      JSON.stringify([
        [content, content1, content2, content3, content4].map(simplify),
        files.map((file) => CoreFile.getFileName(file)).filter(isOwn),
      ]),
    ]),
  );
}

/** Sites change the way numbers are written, for example "1.50" to "1.5". */
function simplify(value: unknown): string {
  const words = wordsOf(String(value ?? ''));
  return words && !isNaN(Number(words)) ? String(Number(words)) : words;
}

/** The site adds a small copy of each picture, which the user has not uploaded. */
const isOwn = (name?: string): boolean => !name?.startsWith('thumb_');

const NOTHING = JSON.stringify([['', '', '', '', ''], []]);
