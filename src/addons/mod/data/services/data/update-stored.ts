import { updateStored, updateStoredStartingWith } from '@/core/classes/site/invalidate';
import type { AddonModDataWSEntry } from '../../types';
import { getEntriesPrefixCacheKey, getEntryCacheKey } from './cache-keys';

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
