import { CoreConstants } from '@/core/constants';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourseHelper } from '../course-helper';
import type {
  CoreCourseModulePrefetchDelegateService,
  CoreCourseModulePrefetchHandler,
} from '../course-module-prefetch-delegate';
import { CoreCoursePackages } from './packages';
import type { CoreCourseStatusCache } from './status-cache';
import type { CoreCourseUpdatesMap } from './updates';

/** The common status of several activities. */
export interface CoreCourseModuleListStatus {
  /** Number of activities that can be downloaded. */
  total: number;
  status: string;
  [CoreConstants.NOT_DOWNLOADED]: CoreCourseModuleData[];
  [CoreConstants.DOWNLOADED]: CoreCourseModuleData[];
  [CoreConstants.DOWNLOADING]: CoreCourseModuleData[];
  [CoreConstants.OUTDATED]: CoreCourseModuleData[];
}

export interface CoreCourseModuleStatusAndTime {
  status: string;
  /** When the last download started, in seconds. */
  downloadTime?: number;
}

interface CalculatedStatus {
  status: string;
  /** Whether the status can be stored for the next time. */
  isFinal: boolean;
}

/** Finds out the status of activities' downloads. */
export class CoreCourseModuleStatuses {
  private readonly packages = new CoreCoursePackages();

  constructor(
    private readonly delegate: CoreCourseModulePrefetchDelegateService,
    private readonly cache: CoreCourseStatusCache,
  ) {}

  async isModuleDownloadable(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler || ('uservisible' in module && !CoreCourseHelper.canUserViewModule(module))) return false;
    if (!handler.isDownloadable) return true;

    const known = this.cache.get(handler.component, module.id, 'downloadable');
    if (known !== undefined) return known;

    const siteId = CoreSites.getCurrentSiteId();
    try {
      const downloadable = await handler.isDownloadable(module, courseId);
      this.cache.set(siteId, handler.component, module.id, 'downloadable', downloadable);
      return downloadable;
    } catch {
      // not stored, so that the next call tries again
      return false;
    }
  }

  /**
   * @param updates The changes on the site, or `false` to ignore them. By default, the site is asked.
   * @param refresh Whether to compute the status again, without the value in memory.
   */
  async getModuleStatus(
    module: CoreCourseModuleData,
    courseId: number,
    updates?: CoreCourseUpdatesMap | false,
    refresh = false,
    sectionId?: number,
  ): Promise<string> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler) return CoreConstants.NOT_DOWNLOADABLE;

    const { component } = handler;
    const packageId = CoreFilepool.getPackageId(component, module.id);
    const siteId = CoreSites.getCurrentSiteId();
    const known = refresh ? undefined : this.cache.get(component, module.id, 'status');
    if (known !== undefined) {
      this.cache.storeCourseAndSection(packageId, courseId, sectionId);
      return this.determineModuleStatus(module, known);
    }

    const { status, isFinal } = await this.calculateModuleStatus(handler, module, courseId, updates);
    if (siteId === CoreSites.getCurrentSiteId()) {
      if (isFinal) this.cache.updateStatus(status, component, module.id, courseId, sectionId);
      else this.cache.storeCourseAndSection(packageId, courseId, sectionId);
    }
    return this.determineModuleStatus(module, status);
  }

  /**
   * The status for lists that only show what is downloaded. For all other activities, it isn't checked whether they
   * could be downloaded. That would load the code of each type of activity in the course.
   */
  async getStatusOnDevice(module: CoreCourseModuleData, courseId: number): Promise<string> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler) return CoreConstants.NOT_DOWNLOADABLE;
    const entry = await this.packages.get(CoreSites.getCurrentSiteId(), handler.component, module.id);
    return entry
      ? this.getModuleStatus(module, courseId)
      : this.determineModuleStatus(module, CoreConstants.NOT_DOWNLOADED);
  }

  /** Lets the handler correct a status. If the app was closed during a download, the download is continued. */
  determineModuleStatus(module: CoreCourseModuleData, status: string): string {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler) return status;
    if (status !== CoreConstants.DOWNLOADING) return handler.determineStatus?.(module, status, true) ?? status;

    const siteId = CoreSites.getCurrentSiteId();
    if (!CoreFilepool.getPackageDownloadPromise(siteId, handler.component, module.id)) {
      // errors are ignored, as the status shows the result
      void CoreUtils.ignoreErrors(this.resumeDownload(handler, module, siteId));
    }
    return status;
  }

  async getModuleStatusAndDownloadTime(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<CoreCourseModuleStatusAndTime> {
    const { NOT_DOWNLOADABLE, NOT_DOWNLOADED, DOWNLOADED, OUTDATED } = CoreConstants;
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler) return { status: NOT_DOWNLOADABLE };

    const known = this.cache.get(handler.component, module.id, 'status');
    if (known !== undefined && known !== DOWNLOADED && known !== OUTDATED) return { status: known };
    if (!(await this.isModuleDownloadable(module, courseId))) return { status: NOT_DOWNLOADABLE };

    const entry = await this.packages.get(CoreSites.getCurrentSiteId(), handler.component, module.id);
    return entry
      ? { status: entry.status || NOT_DOWNLOADED, downloadTime: entry.downloadTime ?? 0 }
      : { status: NOT_DOWNLOADED };
  }

  /**
   * @param onlyToDisplay Whether the status is only shown. Then types with `skipListStatus` are left out.
   * @param checkUpdates Whether to ask the site for changes.
   */
  async getModulesStatus(
    modules: CoreCourseModuleData[],
    courseId: number,
    sectionId?: number,
    refresh?: boolean,
    onlyToDisplay?: boolean,
    checkUpdates = true,
  ): Promise<CoreCourseModuleListStatus> {
    const updates = checkUpdates
      ? await this.delegate.getCourseUpdatesByCourseId(courseId).catch(() => false as const)
      : false;

    const statuses = await Promise.all(
      modules.map(async (module) => {
        const handler = this.delegate.getPrefetchHandlerFor(module.modname);
        if (!handler || (onlyToDisplay && handler.skipListStatus)) return undefined;
        try {
          return await this.getModuleStatus(module, courseId, updates, refresh, sectionId);
        } catch (error) {
          const known = this.cache.get(handler.component, module.id, 'status', true);
          if (known === undefined) throw error;
          return known;
        }
      }),
    );

    return listByStatus(modules, statuses);
  }

  private async resumeDownload(
    handler: CoreCourseModulePrefetchHandler,
    module: CoreCourseModuleData,
    siteId: string,
  ): Promise<void> {
    try {
      await (handler.resume?.(module, module.course) ?? handler.prefetch(module, module.course));
    } catch {
      // the download is tried again when there is a connection
      if (!CoreNetwork.isOnline()) return;
      // If a download fails before its first file, its status doesn't change. The activity would then be shown as
      // downloading for ever.
      const status = await CoreFilepool.getPackageStatus(siteId, handler.component, module.id);
      if (status === CoreConstants.DOWNLOADING)
        await CoreFilepool.setPackagePreviousStatus(siteId, handler.component, module.id);
    }
  }

  private async calculateModuleStatus(
    handler: CoreCourseModulePrefetchHandler,
    module: CoreCourseModuleData,
    courseId: number,
    updates?: CoreCourseUpdatesMap | false,
  ): Promise<CalculatedStatus> {
    const { NOT_DOWNLOADABLE, NOT_DOWNLOADED, DOWNLOADED, OUTDATED } = CoreConstants;
    const siteId = CoreSites.getCurrentSiteId();
    if (!(await this.isModuleDownloadable(module, courseId))) return { status: NOT_DOWNLOADABLE, isFinal: true };

    const readPackage = async (): Promise<{ status: string; updated?: number }> => {
      const entry = await this.packages.get(siteId, handler.component, module.id);
      const stored = entry?.status || NOT_DOWNLOADED;
      return { status: handler.determineStatus?.(module, stored, true) ?? stored, updated: entry?.updated };
    };
    const { status, updated } = await readPackage();
    if (status !== DOWNLOADED || updates === false) return { status, isFinal: true };

    let changes = updates;
    if (!changes) {
      changes = await CoreUtils.ignoreErrors(this.delegate.getCourseUpdatesByCourseId(courseId));
      // While the site was asked, the user may have deleted the download or made a new one. The site's answer doesn't
      // apply to that.
      const now = await readPackage();
      if (now.updated !== updated) return { status: now.status, isFinal: true };
      if (!changes) return { status, isFinal: false };
    }
    if (changes[module.id] === false) return { status: OUTDATED, isFinal: true };

    try {
      if (!(await this.delegate.moduleHasUpdates(module, courseId, changes))) return { status, isFinal: true };
      // stored, so that it is also known when the site can't be reached
      void CoreUtils.ignoreErrors(CoreFilepool.storePackageStatus(siteId, OUTDATED, handler.component, module.id));
      return { status: OUTDATED, isFinal: true };
    } catch {
      const known = this.cache.get(handler.component, module.id, 'status', true) ?? NOT_DOWNLOADED;
      return { status: this.determineModuleStatus(module, known), isFinal: true };
    }
  }
}

function listByStatus(modules: CoreCourseModuleData[], statuses: (string | undefined)[]): CoreCourseModuleListStatus {
  const lists: Omit<CoreCourseModuleListStatus, 'total' | 'status'> = {
    notdownloaded: [],
    downloaded: [],
    downloading: [],
    outdated: [],
  };
  let status: string = CoreConstants.NOT_DOWNLOADABLE;
  modules.forEach((module, index) => {
    const moduleStatus = statuses[index];
    if (moduleStatus === undefined || !(moduleStatus in lists)) return; // there is nothing to download
    lists[moduleStatus as keyof typeof lists].push(module);
    status = CoreFilepool.determinePackagesStatus(status, moduleStatus);
  });
  return { ...lists, status, total: Object.values(lists).flat().length };
}
