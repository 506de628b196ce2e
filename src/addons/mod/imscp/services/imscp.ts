import { Injectable } from '@angular/core';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { CoreCourse, type CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { ADDON_MOD_IMSCP_COMPONENT } from '../constants';
import type { AddonModImscpImscp } from '../types';
import * as contents from './imscp-contents';

const COMPONENT = ADDON_MOD_IMSCP_COMPONENT;

/** What the site knows of content packages, and where the user has left them. */
@Injectable({ providedIn: 'root' })
export class AddonModImscpProvider {
  static readonly COMPONENT = COMPONENT;

  private readonly records = new CoreCourseModuleRecords<AddonModImscpImscp>(
    'mod_imscp_get_imscps_by_courses',
    'imscps',
    COMPONENT,
    `${COMPONENT}:imscp:`,
  );

  readonly getImscpByKey = this.records.get.bind(this.records);
  readonly getImscpDataCacheKey = this.records.getCacheKey;
  readonly invalidateImscpData = this.records.invalidate.bind(this.records);
  readonly isPluginEnabled = canDownloadFiles;

  // Pages, out of what the site sends as the contents of the course module.
  readonly getToc = contents.getToc;
  readonly createItemList = contents.createItemList;
  readonly checkSpecialFiles = contents.isManifest;
  readonly isFileDownloadable = contents.isFileDownloadable;
  readonly getFileUrlFromContents = contents.getFileUrlFromContents;

  getImscp(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModImscpImscp> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  /**
   * The address of a page in the downloaded package, where it finds the other files; on the site while the device
   * doesn't have it.
   */
  async getIframeSrc(module: CoreCourseModuleData, itemHref: string): Promise<string> {
    const packageOnSite = [CoreSites.getCurrentSiteId(), module.url ?? ''] as const;
    const path = CorePath.concatenatePaths(await CoreFilepool.getPackageDirPathByUrl(...packageOnSite), itemHref);
    // a download that was interrupted has stored only some of the files
    if (CoreNetwork.isOnline() && !(await CoreUtils.promiseWorks(CoreFile.getFile(path)))) {
      const url = this.getFileUrlFromContents(await CoreCourse.getModuleContents(module), itemHref);
      if (url) return CoreSites.getRequiredCurrentSite().checkAndFixPluginfileURL(url);
    }
    return CorePath.concatenatePaths(await CoreFilepool.getPackageDirUrlByUrl(...packageOnSite), itemHref);
  }

  /** The path of the page that was read last. */
  async getLastItemViewed(id: number, siteId?: string): Promise<string | undefined> {
    return (await (await CoreSites.getSite(siteId)).getLastViewed(COMPONENT, id))?.value;
  }

  async storeLastItemViewed(id: number, href: string, courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).storeLastViewed(COMPONENT, id, href, { data: String(courseId) });
  }

  /** Has the package, its files and its course module asked for again. */
  async invalidateContent(
    moduleId: number,
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreUtils.allPromises([
      this.invalidateImscpData(courseId, siteId),
      CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, moduleId),
      CoreCourse.invalidateModule(moduleId, siteId),
    ]);
  }

  async logView(id: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_imscp_view_imscp', { imscpid: id }, COMPONENT, id, siteId);
  }
}

export const AddonModImscp = makeSingletonProxy(AddonModImscpProvider);
