import { storeNew, updateStored, updateStoredStartingWith } from '@/core/classes/site/invalidate';
import { ADDON_MOD_DATA_COMPONENT, ADDON_MOD_DATA_ENTRIES_PER_PAGE } from '../../constants';
import type { AddonModDataWSEntry } from '../../types';
import { getEntriesCacheKey, getEntriesPrefixCacheKey, getEntryCacheKey } from './cache-keys';

/**
 * Puts a change that the site has taken into the stored answers.
 *
 * @param change Nothing if the entry is deleted.
 */
export async function updateStoredEntry(
  dataId: number,
  entryId: number,
  change: Partial<AddonModDataWSEntry> | undefined,
  siteId?: string,
): Promise<void> {
  const apply = (entry: AddonModDataWSEntry): AddonModDataWSEntry[] => {
    if (entry.id !== entryId) return [entry];
    return change ? [{ ...entry, ...change }] : [];
  };
  await Promise.all([
    updateStored<{ entry: AddonModDataWSEntry }>(
      getEntryCacheKey(dataId, entryId),
      (answer) => void Object.assign(answer.entry, change),
      siteId,
    ),
    updateStoredStartingWith<{ entries: AddonModDataWSEntry[] }>(
      getEntriesPrefixCacheKey(dataId),
      (answer) => void (answer.entries = answer.entries.flatMap(apply)),
      siteId,
    ),
  ]);
}

/**
 * Puts an entry that the site has just got into the stored answers. It stands at the end of its list.
 *
 * @param cmId Course module id.
 * @param isComplete Whether it can be changed as it is stored.
 */
export async function addStoredEntry(
  entry: AddonModDataWSEntry,
  cmId: number,
  isComplete: boolean,
  siteId?: string,
): Promise<void> {
  const { id, dataid, groupid } = entry;
  const add = (list: { entries: AddonModDataWSEntry[]; totalcount: number }): void => {
    // an answer that was on its way may have it already
    const others = list.entries.filter((one) => one.id !== id);
    if (others.length === list.entries.length) list.totalcount++;
    if (others.length < ADDON_MOD_DATA_ENTRIES_PER_PAGE) others.push(entry);
    list.entries = others;
  };
  await Promise.all(
    [...new Set([0, groupid])].map((group) => updateStored(getEntriesCacheKey(dataid, group), add, siteId)),
  );
  const preSets = { component: ADDON_MOD_DATA_COMPONENT, componentId: cmId, cacheKey: getEntryCacheKey(dataid, id) };
  if (isComplete) await storeNew({ entry }, preSets, siteId);
}
