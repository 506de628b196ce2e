import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreFilter } from '@/core/features/filter/services/filter';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry, isNotFound } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/** The space that a site uses on the device. */
export interface CoreSiteSpaceUsage {
  /** Number of records that can be deleted. */
  cacheEntries: number;
  /** In bytes. */
  spaceUsage: number;
}

/** Folders whose files can't be downloaded again: work that wasn't sent yet, and files from other apps. */
const KEPT = /^(offline|sharedfiles$)/;

export async function getSiteSpaceUsage(siteId: string): Promise<CoreSiteSpaceUsage> {
  const site = await CoreSites.getSite(siteId);
  const [cacheEntries, spaceUsage] = await Promise.all([countClearableRecords(site), site.getTotalUsage()]);
  return { cacheEntries, spaceUsage };
}

/** Asks the user, and deletes all data that can be read from the site again. */
export async function deleteSiteStorage(name: string, siteId: string): Promise<CoreSiteSpaceUsage> {
  const siteName = await CoreFilter.formatText(name, { clean: true, singleLine: true, filter: false }, [], siteId);
  const header = Translate.instant('addon.storagemanager.confirmdeleteallsitedata');
  await CoreDomUtils.showDeleteConfirm('addon.storagemanager.deleteallsitedatainfo', { name: siteName }, { header });

  const site = await CoreSites.getSite(siteId);
  const [spaceUsage] = await Promise.all([deleteSiteFiles(site), deleteClearableRecords(site)]);
  // Otherwise, the database would keep the room of the records for itself. This needs a little room, which a full device
  // only has once the files are deleted.
  await CoreUtils.ignoreErrors(site.getDb().execute('VACUUM'));
  CoreEvents.trigger(CoreEvents.SITE_STORAGE_DELETED, {}, siteId);

  return { cacheEntries: await countClearableRecords(site), spaceUsage };
}

/** Deletes the files of a site. Answers how many bytes are left. */
async function deleteSiteFiles(site: CoreSite): Promise<number> {
  const siteId = site.getId();
  try {
    const entries = (await ignoreMissing(CoreFile.getDirectoryContents(CoreFile.getSiteFolder(siteId)))) ?? [];
    await CoreUtils.allPromises(
      entries.filter(({ name }) => !KEPT.test(name)).map((entry) => ignoreMissing(deleteEntry(entry))),
    );
    // if this fails, the missing files are noticed when they are opened
    void CoreUtils.allPromisesIgnoringErrors([
      CoreFilepool.clearAllPackagesStatus(siteId),
      CoreFilepool.clearFilepool(siteId),
      CoreCourse.clearAllCoursesStatus(siteId),
    ]);
  } catch {
    void CoreDomUtils.showErrorModal('addon.storagemanager.errordeletedownloadeddata', true);
  }
  return site.getSpaceUsage();
}

function deleteEntry(entry: FileEntry): Promise<void> {
  return entry.isDirectory ? CoreFile.removeDir(entry.fullPath) : CoreFile.removeFile(entry.fullPath);
}

async function ignoreMissing<T>(promise: Promise<T>): Promise<T | undefined> {
  try {
    return await promise;
  } catch (error) {
    if (isNotFound(error)) return undefined;
    throw error;
  }
}

async function deleteClearableRecords(site: CoreSite): Promise<void> {
  await CoreUtils.allPromises(
    CoreSites.getSiteTableSchemasToClear(site).map((table) => site.getDb().deleteRecords(table)),
  );
}

async function countClearableRecords(site: CoreSite): Promise<number> {
  const counts = await Promise.all(
    CoreSites.getSiteTableSchemasToClear(site).map((table) => site.getDb().countRecords(table)),
  );
  return counts.reduce((total, count) => total + count, 0);
}
