import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { AddonModDataEntryAction } from '../constants';
import { AddonModData } from '../services/data';
import { getEntryCacheKey } from '../services/data/cache-keys';
import { updateStoredEntry } from '../services/data/update-stored';
import { AddonModDataHelper } from '../services/data-helper';
import type { AddonModDataEditItem } from '../types';

const HAS_NEW_FILES = /"offline":[1-9]/;

/**
 * Puts an entry that the site has just taken into the stored answers: who changes it again without a connection begins
 * with that version.
 *
 * @param items As they would wait on the device.
 */
export async function storeEdit(
  { id: dataId, coursemodule: cmId }: { id: number; coursemodule: number },
  entryId: number,
  items: AddonModDataEditItem[],
  siteId: string,
): Promise<void> {
  const options = { siteId, cmId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
  const site = await CoreSites.getSite(siteId);
  const [{ entry }, fields] = await Promise.all([
    AddonModData.getEntry(dataId, entryId, options),
    AddonModData.getFields(dataId, options),
  ]);
  const action = {
    action: AddonModDataEntryAction.EDIT,
    dataid: dataId,
    courseid: 0,
    entryid: entryId,
    groupid: entry.groupid,
    fields: items.filter(({ value }) => !HAS_NEW_FILES.test(value)),
    timemodified: CoreSiteClock.now(site),
  };
  const { contents, timemodified } = await AddonModDataHelper.applyOfflineActions(entry, [action], fields, siteId);
  const change = { contents: Object.values(contents).filter((content) => !!content), timemodified };
  await updateStoredEntry(dataId, entryId, change, siteId);
  if (action.fields.length === items.length) return;
  // only the site knows the addresses of its new files, and with the old ones, the next change would remove them
  const preSets = { cacheKey: getEntryCacheKey(dataId, entryId) };
  await site.deleteFromCache('mod_data_get_entry', { entryid: entryId }, preSets, true);
  void CoreUtils.ignoreErrors(AddonModData.getEntry(dataId, entryId, { siteId, cmId }));
}
