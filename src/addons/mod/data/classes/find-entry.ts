import type { CoreRatingInfo } from '@/core/features/rating/types';
import { ADDON_MOD_DATA_ENTRIES_PER_PAGE } from '../constants';
import { AddonModData } from '../services/data';
import { AddonModDataHelper } from '../services/data-helper';
import type {
  AddonModDataDatabaseRecord,
  AddonModDataEntriesOptions,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
} from '../types';

/** An entry and its position in the list. */
export interface AddonModDataFoundEntry {
  entry: AddonModDataEntryRecord;
  ratingInfo?: CoreRatingInfo;
  offset?: number;
  hasPrevious: boolean;
  hasNext: boolean;
}

/**
 * Finds the entry at a position in the list of a group. Answers `undefined` if there is none.
 *
 * @param offset 0 is the first entry from the site. Entries that are not sent yet come before it and have negative
 * positions.
 */
export async function findEntryAt(
  database: AddonModDataDatabaseRecord,
  fields: AddonModDataFieldRecord[],
  offset: number,
  options: AddonModDataEntriesOptions,
): Promise<AddonModDataFoundEntry | undefined> {
  const perPage = ADDON_MOD_DATA_ENTRIES_PER_PAGE;
  const page = Math.max(0, Math.floor(offset / perPage));
  const { cmId } = options;
  const { offlineEntries, entries, totalcount } = await AddonModDataHelper.fetchEntries(database, fields, {
    ...options,
    page,
    perPage,
  });
  const listed = [...offlineEntries, ...entries];
  const index = offset - page * perPage + offlineEntries.length;
  const entry = listed.at(index);
  if (index < 0 || !entry) return undefined;

  const { ratinginfo: ratingInfo } = entry.id > 0 ? await AddonModData.getEntry(database.id, entry.id, { cmId }) : {};
  return {
    entry,
    ratingInfo,
    offset,
    hasPrevious: page > 0 || index > 0,
    hasNext: index < listed.length - 1 || (page + 1) * perPage < totalcount,
  };
}
