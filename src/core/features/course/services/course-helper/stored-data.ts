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
  /** In seconds; 0 when the activity isn't downloaded. */
  downloadTime: number;
  downloadTimeReadable: string;
}

/** The data about an activity's download that its page shows. */
export interface CoreCourseModuleDownloadInfo extends CoreCourseModulePackageLastDownloaded {
  /** The size of the stored data, in bytes. */
  size: number;
  sizeReadable: string;
  status: string;
  /** Undefined when everything is downloaded. */
  statusIcon?: string;
}

const STATUS_ICONS: Record<string, string | undefined> = {
  [CoreConstants.NOT_DOWNLOADED]: CoreConstants.ICON_NOT_DOWNLOADED,
  [CoreConstants.DOWNLOADING]: CoreConstants.ICON_DOWNLOADING,
  [CoreConstants.OUTDATED]: CoreConstants.ICON_OUTDATED,
  [CoreConstants.NOT_DOWNLOADABLE]: '',
};

/** Finds out what is stored of activities on the device, and deletes it. */
@Injectable({ providedIn: 'root' })
export class CoreCourseStoredData {
  async getModulePrefetchInfo(
    module: CoreCourseModuleData,
    courseId: number,
    invalidateCache = false,
    component = '',
  ): Promise<CoreCourseModuleDownloadInfo> {
    if (invalidateCache) {
      CoreCourseModulePrefetchDelegate.invalidateModuleStatusCache(module);
      // if this fails, an old answer is used
      await CoreUtils.ignoreErrors(CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(courseId));
    }
    const [size, status, lastDownloaded] = await Promise.all([
      CoreCourseModulePrefetchDelegate.getModuleStoredSize(module, courseId),
      CoreCourseModulePrefetchDelegate.getModuleStatus(module, courseId),
      this.getModulePackageLastDownloaded(module, component),
    ]);
    return {
      size,
      sizeReadable: CoreTextUtils.bytesToSize(size, 2),
      status,
      statusIcon: STATUS_ICONS[status],
      ...lastDownloaded,
    };
  }

  /** When an activity was downloaded last. In the first week, how long ago that was; later, the date. */
  async getModulePackageLastDownloaded(
    module: { id: number },
    component = '',
  ): Promise<CoreCourseModulePackageLastDownloaded> {
    const entry = await CoreUtils.ignoreErrors(
      CoreFilepool.getPackageData(CoreSites.getCurrentSiteId(), component, module.id),
    );
    const { downloadTime, status } = entry ?? {};
    if (!downloadTime || (status !== CoreConstants.DOWNLOADED && status !== CoreConstants.OUTDATED)) {
      return { downloadTime: 0, downloadTimeReadable: '' };
    }
    const isRecent = CoreTimeUtils.timestamp() - downloadTime < CoreConstants.SECONDS_WEEK;
    const time = moment(Math.min(downloadTime * 1000, Date.now()));
    return { downloadTime, downloadTimeReadable: isRecent ? time.fromNow() : time.calendar() };
  }

  async deleteCourseFiles(courseId: number): Promise<void> {
    // stored answers are enough, as people often free space when they have no connection
    const stored = { omitExpires: true, getCacheUsingCacheKey: true };
    const modules = CoreCourse.getSectionsModules(await CoreCourse.getSections(courseId, false, true, stored));
    await CoreUtils.allPromises(modules.map((module) => this.removeModuleStoredData(module, courseId)));
    await CoreCourse.setCourseStatus(courseId, CoreConstants.NOT_DOWNLOADED);
  }

  /** Deletes the files of an activity, and the stored answers that belong to it. */
  async removeModuleStoredData(module: CoreCourseModuleData, courseId: number): Promise<void> {
    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    await Promise.all([
      CoreCourseModulePrefetchDelegate.removeModuleFiles(module, courseId),
      handler && CoreSites.getCurrentSite()?.deleteComponentFromCache(handler.component, module.id),
    ]);
  }

  /** Asks the user, and deletes the stored data of an activity. */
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
      // this shows nothing if the user has cancelled
      void CoreDomUtils.showErrorModal(error);
    }
  }
}
