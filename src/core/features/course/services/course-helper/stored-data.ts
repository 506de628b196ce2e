import { Injectable } from '@angular/core';
import moment from 'moment';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourse } from '../course';
import { CoreCourseModulePrefetchDelegate } from '../course-module-prefetch-delegate';

export interface CoreCourseModulePackageLastDownloaded {
  /** In seconds; 0 when there is no download. */
  downloadTime: number;
  downloadTimeReadable: string;
}

/** What a page shows of the download of an activity. */
export interface CoreCourseModuleDownloadInfo extends CoreCourseModulePackageLastDownloaded {
  /** Bytes on the device. */
  size: number;
  sizeReadable: string;
  status: string;
  /** Absent when everything is on the device. */
  statusIcon?: string;
}

const STATUS_ICONS: Record<string, string | undefined> = {
  [CoreConstants.NOT_DOWNLOADED]: CoreConstants.ICON_NOT_DOWNLOADED,
  [CoreConstants.DOWNLOADING]: CoreConstants.ICON_DOWNLOADING,
  [CoreConstants.OUTDATED]: CoreConstants.ICON_OUTDATED,
  [CoreConstants.NOT_DOWNLOADABLE]: '',
};

/** What the device holds of activities, and how to get rid of it. */
@Injectable({ providedIn: 'root' })
export class CoreCourseStoredData {
  async getModulePrefetchInfo(
    module: CoreCourseModuleData, courseId: number, invalidateCache = false, component = '',
  ): Promise<CoreCourseModuleDownloadInfo> {
    if (invalidateCache) {
      CoreCourseModulePrefetchDelegate.invalidateModuleStatusCache(module);
      await CoreUtils.ignoreErrors(CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(courseId)); // an old answer is good enough
    }
    const [size, status, lastDownloaded] = await Promise.all([
      CoreCourseModulePrefetchDelegate.getModuleStoredSize(module, courseId),
      CoreCourseModulePrefetchDelegate.getModuleStatus(module, courseId),
      this.getModulePackageLastDownloaded(module, component),
    ]);
    return { size, sizeReadable: CoreTextUtils.bytesToSize(size, 2), status, statusIcon: STATUS_ICONS[status], ...lastDownloaded };
  }

  /** When an activity was downloaded last: how long ago, or after a week the date. */
  async getModulePackageLastDownloaded(module: { id: number }, component = ''): Promise<CoreCourseModulePackageLastDownloaded> {
    const entry = await CoreUtils.ignoreErrors(CoreFilepool.getPackageData(CoreSites.getCurrentSiteId(), component, module.id));
    const { downloadTime, status } = entry ?? {};
    if (!downloadTime || (status !== CoreConstants.DOWNLOADED && status !== CoreConstants.OUTDATED)) {
      return { downloadTime: 0, downloadTimeReadable: '' };
    }
    const isRecent = CoreTimeUtils.timestamp() - downloadTime < CoreConstants.SECONDS_WEEK;
    const time = moment(Math.min(downloadTime * 1000, Date.now()));
    return { downloadTime, downloadTimeReadable: isRecent ? time.fromNow() : time.calendar() };
  }

  async deleteCourseFiles(courseId: number): Promise<void> {
    const stored = { omitExpires: true, getCacheUsingCacheKey: true }; // space is often needed where there is no connection
    const modules = CoreCourse.getSectionsModules(await CoreCourse.getSections(courseId, false, true, stored));
    await CoreUtils.allPromises(modules.map((module) => this.removeModuleStoredData(module, courseId)));
    await CoreCourse.setCourseStatus(courseId, CoreConstants.NOT_DOWNLOADED);
  }

  /** Deletes the files of an activity, and the answers of the site that are kept for it. */
  async removeModuleStoredData(module: CoreCourseModuleData, courseId: number): Promise<void> {
    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    await Promise.all([
      CoreCourseModulePrefetchDelegate.removeModuleFiles(module, courseId),
      handler && CoreSites.getCurrentSite()?.deleteComponentFromCache(handler.component, module.id),
    ]);
  }

  /** The same, once the user agrees. */
  async confirmAndRemoveFiles(module: CoreCourseModuleData, courseId: number): Promise<void> {
    try {
      await CoreDomUtils.showDeleteConfirm('addon.storagemanager.confirmdeletedatafrom', { name: module.name });
      const loading = await CoreDomUtils.showModalLoading();
      try {
        await this.removeModuleStoredData(module, courseId);
      } finally {
        await loading.dismiss();
      }
    } catch (error) {
      void CoreDomUtils.showErrorModal(error); // shows nothing to a user who has declined
    }
  }
}
