import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { AddonModDataEntryAction } from '../constants';
import { AddonModData } from '../services/data';
import { getEntryCacheKey } from '../services/data/cache-keys';
import { addStoredEntry, updateStoredEntry } from '../services/data/update-stored';
import { AddonModDataHelper } from '../services/data-helper';
import type { AddonModDataDatabaseRecord, AddonModDataEditItem } from '../types';

/** For the values of fields: whether files of the device belong to them. */
export const HAS_NEW_FILES = /"offline":[1-9]/;

/**
 * Puts an entry that the site has just taken into the stored answers: who changes it again without a connection begins
 * with that version.
 *
 * @param items As they would wait on the device.
 * @param newIn The group of an entry that the site didn't have before.
 */
export async function storeEdit(
  database: AddonModDataDatabaseRecord,
  entryId: number,
  items: AddonModDataEditItem[],
  siteId: string,
  newIn?: number,
): Promise<void> {
  const { id: dataId, coursemodule: cmId } = database;
  const isNew = newIn !== undefined;
  const options = { siteId, cmId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
  const site = await CoreSites.getSite(siteId);
  const accessOptions = { siteId, cmId, groupId: newIn, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
  const [{ entry }, fields, access] = await Promise.all([
    isNew ? AddonModDataHelper.fetchEntry(database, [], 0, siteId) : AddonModData.getEntry(dataId, entryId, options),
    AddonModData.getFields(dataId, options),
    CoreUtils.ignoreErrors(AddonModData.getDatabaseAccessInformation(dataId, accessOptions)),
  ]);
  const action = {
    action: AddonModDataEntryAction.EDIT,
    dataid: dataId,
    courseid: 0,
    entryid: entryId,
    groupid: newIn ?? entry.groupid,
    fields: items.filter(({ value }) => !HAS_NEW_FILES.test(value)),
    timemodified: CoreSiteClock.now(site),
  };
  const { contents, timemodified, groupid } = await AddonModDataHelper.applyOfflineActions(
    { ...entry, id: entryId },
    [action],
    fields,
    siteId,
  );
  // what others than teachers write has to be approved, again after each change
  const approved = (isNew || entry.approved) && (!database.approval || !!access?.canapprove);
  const change = { contents: Object.values(contents).filter((content) => !!content), timemodified, approved };
  const isComplete = action.fields.length === items.length;
  if (isNew) {
    const added = { ...entry, ...change, id: entryId, groupid, timecreated: timemodified };
    return addStoredEntry(added, cmId, isComplete, siteId);
  }
  await updateStoredEntry(dataId, entryId, change, siteId);
  if (isComplete) return;
  // only the site knows the addresses of its new files, and with the old ones, the next change would remove them
  const preSets = { cacheKey: getEntryCacheKey(dataId, entryId) };
  await site.deleteFromCache('mod_data_get_entry', { entryid: entryId }, preSets, true);
  void CoreUtils.ignoreErrors(AddonModData.getEntry(dataId, entryId, { siteId, cmId }));
}
