/*
 * Downloads a wiki for offline use and works out the size beforehand. The prefetch method looks up
 * when the last download began, then has prefetchPackage run prefetchWiki, which reads the lists
 * from the network and after them only the pages modified since that time. The start time returned
 * at the end is what getLastDownload expects in the package's extra data the next time, so both
 * must stay in seconds of the site's clock. Sending waiting pages is left to the sync service.
 */
import { Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreFileSizeSum } from '@/core/services/dom-utils';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreGroups } from '@/core/services/groups';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_WIKI_PREFETCH } from '../../constants';
import type { AddonModWikiReadOptions, AddonModWikiSubwikiPage } from '../../types';
import { AddonModWiki } from '../wiki';
import { AddonModWikiSync } from '../wiki-sync';

const { ONLY_NETWORK } = CoreSitesReadingStrategy;

/** Makes wikis available offline: the pages of all subwikis. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Has to follow super(), as there is no instance before it; values of the same name that the
    // base class has set are replaced.
    Object.assign(this, ADDON_MOD_WIKI_PREFETCH);
  }

  /** None when the site can't tell. */
  async getAllPages(
    module: CoreCourseModuleData,
    courseId: number,
    options: AddonModWikiReadOptions = {},
  ): Promise<AddonModWikiSubwikiPage[]> {
    // The await inside matters: without it, a rejected page list would get past this catch.
    try {
      return await AddonModWiki.getWikiPageList(await AddonModWiki.getWiki(courseId, module.id, options), options);
    } catch {
      return [];
    }
  }

  /** None when the site can't tell. */
  override async getFiles(
    module: CoreCourseModuleData,
    courseId: number,
    _single?: boolean,
    siteId?: string,
  ): Promise<CoreWSFile[]> {
    try {
      const wiki = await AddonModWiki.getWiki(courseId, module.id, { siteId });
      return [
        ...this.getIntroFilesFromInstance(module, wiki),
        ...(await AddonModWiki.getWikiFileList(wiki, { siteId })),
      ];
    } catch {
      return [];
    }
  }

  override async getDownloadSize(
    module: CoreCourseModuleData,
    courseId: number,
    single?: boolean,
  ): Promise<CoreFileSizeSum> {
    const siteId = CoreSites.getCurrentSiteId();
    // Files of 300 bytes with pages of 100 and 50 give a size of 450. A page without contentsize
    // adds nothing, and total speaks for the files alone.
    const [{ size, total }, pages] = await Promise.all([
      this.getFiles(module, courseId, single, siteId).then((files) =>
        CorePluginFileDelegate.getFilesDownloadSize(files, siteId),
      ),
      this.getAllPages(module, courseId, { readingStrategy: ONLY_NETWORK, siteId }),
    ]);
    return { size: pages.reduce((sum, { contentsize = 0 }) => sum + contentsize, size), total };
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await AddonModWiki.invalidateContent(moduleId, courseId);
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<void> {
    // read first, as this download will change it
    const lastDownload = await this.getLastDownload(module.id, CoreSites.getCurrentSiteId());
    await this.prefetchPackage(module, courseId, async (siteId) => {
      // Taken before the first page is read: with a start at 1000 and an edit at 1005 during the
      // download, the next run sees 1005 >= 1000 and reads that page again.
      const startTime = CoreSiteClock.timestamp(await CoreSites.getSite(siteId));
      await this.prefetchWiki(module, courseId, single, lastDownload, siteId);
      // what changes while pages are read is read again the next time
      return String(startTime);
    });
  }

  async sync(module: CoreCourseModuleData, courseId: number, siteId?: string): Promise<CoreCourseModuleSyncResult> {
    // The wiki is fetched only to learn its id, when the module doesn't carry it.
    const wikiId = module.instance ?? (await AddonModWiki.getWiki(courseId, module.id, { siteId })).id;
    return AddonModWikiSync.syncWiki(wikiId, courseId, module.id, siteId);
  }

  /**
   * @param lastDownload When the pages on the device were read, in seconds by the site's clock; 0 when there are none.
   */
  protected async prefetchWiki(
    module: CoreCourseModuleData,
    courseId: number,
    single: boolean | undefined,
    lastDownload: number,
    siteId: string,
  ): Promise<void> {
    // The lists must come from the network: a cached timemodified could hide a change, and the
    // filter below would then skip the page.
    const fresh = { cmId: module.id, readingStrategy: ONLY_NETWORK, siteId };
    const userId = (await CoreSites.getSite(siteId)).getUserId();
    const wiki = await AddonModWiki.getWiki(courseId, module.id, fresh);
    const [pages, subwikis] = await Promise.all([
      AddonModWiki.getWikiPageList(wiki, fresh),
      AddonModWiki.getSubwikis(wiki.id, fresh),
    ]);
    // With lastDownload at 1000, a page changed at 1000 is read again, as the change may have come
    // later in that same second, while one from 999 stays as it is on the device. With 0, no page
    // is skipped. A userid of 0 names nobody, so there is no profile to load for it.
    await Promise.all([
      ...pages
        .filter(({ timemodified }) => timemodified >= lastDownload)
        .map(({ id }) => AddonModWiki.getPageContents(id, fresh)),
      CoreGroups.getActivityGroupInfo(module.id, false, userId, siteId),
      CoreCourse.getModuleBasicInfoByInstance(wiki.id, 'wiki', { siteId }),
      CoreUser.prefetchProfiles(
        subwikis.map(({ userid }) => userid).filter((id) => id > 0),
        courseId,
        siteId,
      ),
      this.getFiles(module, courseId, single, siteId).then((files) =>
        CoreFilepool.addFilesToQueue(siteId, files, this.component, module.id),
      ),
    ]);
  }

  /** What was removed from the device, or has never arrived in full, has to be read again. */
  private async getLastDownload(moduleId: number, siteId: string): Promise<number> {
    // Package data that can't be read becomes an empty object, so the status is undefined and the
    // result 0.
    const { status, extra } =
      (await CoreUtils.ignoreErrors(CoreFilepool.getPackageData(siteId, this.component, moduleId))) ?? {};
    const isThere = status === CoreConstants.DOWNLOADED || status === CoreConstants.OUTDATED;
    // Extra data that is missing or not numeric ends as 0 too, which leads to a full read.
    return isThere ? Number(extra) || 0 : 0;
  }
}

export const AddonModWikiPrefetchHandler = makeSingletonProxy(AddonModWikiPrefetchHandlerService);
