import { Injectable } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import type { CoreWSFile } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreCourseModuleData } from '../types';
import { CoreCourseModuleFiles } from './course-module-prefetch-delegate/files';
import { CoreCoursePrefetches } from './course-module-prefetch-delegate/prefetches';
import { CoreCourseStatusCache } from './course-module-prefetch-delegate/status-cache';
import { CoreCourseModuleStatuses } from './course-module-prefetch-delegate/statuses';
import { type CoreCourseModuleUpdates, CoreCourseUpdates } from './course-module-prefetch-delegate/updates';

export type { CoreCourseModulesProgress } from './course-module-prefetch-delegate/prefetches';
export type { CoreCourseModuleListStatus } from './course-module-prefetch-delegate/statuses';

/** The result of sending the offline changes of an activity. */
export interface CoreCourseModuleSyncResult {
  updated: boolean;
  warnings: string[];
}

/** Downloads activities of one type. There are base classes for it in `classes/`. */
export interface CoreCourseModulePrefetchHandler extends CoreDelegateHandler {
  /** The type, such as "quiz". */
  modName: string;
  /** The component to which the files and stored answers of the type belong. */
  component: string;
  /** Matches the names of the changes on the site that make a download outdated. */
  updatesNames?: RegExp;
  /** Whether activities of this type are left out of the status that is shown for a section. */
  skipListStatus?: boolean;

  prefetch(module: CoreCourseModuleData, courseId?: number, single?: boolean, dirPath?: string): Promise<void>;
  /** As `prefetch`, for a download that the end of the app has broken off: nobody has asked for it now. */
  resume?(module: CoreCourseModuleData, courseId: number): Promise<void>;
  /** As `prefetch`, but without waiting in the queue. */
  download?(module: CoreCourseModuleData, courseId: number, dirPath?: string): Promise<void>;
  getDownloadSize(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<CoreFileSizeSum>;
  /** The size of the activity's downloaded files, in bytes. */
  getDownloadedSize?(module: CoreCourseModuleData, courseId: number): Promise<number>;
  getFiles?(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<CoreWSFile[]>;
  loadContents?(module: CoreCourseModuleData, courseId: number, ignoreCache?: boolean): Promise<void>;
  isDownloadable?(module: CoreCourseModuleData, courseId: number): Promise<boolean>;
  /** Can replace the stored status by a better one. */
  determineStatus?(module: CoreCourseModuleData, status: string, canCheck: boolean): string;
  /** Whether the site can tell what has changed in the activity. */
  canUseCheckUpdates?(module: CoreCourseModuleData, courseId: number): Promise<boolean>;
  /**
   * Whether changes on the site make the download outdated. If a handler has this method, `updatesNames` is ignored.
   */
  hasUpdates?(
    module: CoreCourseModuleData,
    courseId: number,
    moduleUpdates?: CoreCourseModuleUpdates | false,
  ): Promise<boolean>;
  invalidateContent?(moduleId: number, courseId: number): Promise<void>;
  invalidateModule?(module: CoreCourseModuleData, courseId: number): Promise<void>;
  removeFiles?(module: CoreCourseModuleData, courseId: number): Promise<void>;
  /** Sends the offline changes of the activity. */
  sync?(
    module: CoreCourseModuleData,
    courseId: number,
    siteId?: string,
  ): Promise<CoreCourseModuleSyncResult | undefined>;
}

/**
 * Downloads activities. Also knows whether each activity can be downloaded, whether it is or has become outdated, and
 * its size. The work is done by the classes in `course-module-prefetch-delegate/`.
 */
@Injectable({ providedIn: 'root' })
export class CoreCourseModulePrefetchDelegateService extends CoreDelegate<CoreCourseModulePrefetchHandler> {
  protected override featurePrefix = 'CoreCourseModuleDelegate_';
  protected override handlerNameProperty = 'modName';

  private readonly cache = new CoreCourseStatusCache();
  private readonly statuses = new CoreCourseModuleStatuses(this, this.cache);
  private readonly updates = new CoreCourseUpdates(this, this.statuses);
  private readonly files = new CoreCourseModuleFiles(this, this.cache, this.statuses);
  private readonly prefetches = new CoreCoursePrefetches(this, this.statuses);

  // States.
  readonly isModuleDownloadable = this.statuses.isModuleDownloadable.bind(this.statuses);
  readonly getModuleStatus = this.statuses.getModuleStatus.bind(this.statuses);
  readonly getStatusOnDevice = this.statuses.getStatusOnDevice.bind(this.statuses);
  readonly getModulesStatus = this.statuses.getModulesStatus.bind(this.statuses);
  readonly getModuleStatusAndDownloadTime = this.statuses.getModuleStatusAndDownloadTime.bind(this.statuses);
  readonly determineModuleStatus = this.statuses.determineModuleStatus.bind(this.statuses);
  readonly updateStatusCache = this.cache.updateStatus.bind(this.cache);
  readonly clearStatusCache = this.cache.clear.bind(this.cache);

  // Changes on the site since the download.
  readonly canModuleUseCheckUpdates = this.updates.canModuleUseCheckUpdates.bind(this.updates);
  readonly getCourseUpdates = this.updates.getCourseUpdates.bind(this.updates);
  readonly getCourseUpdatesByCourseId = this.updates.getCourseUpdatesByCourseId.bind(this.updates);
  readonly getCourseUpdatesCacheKey = this.updates.getCourseUpdatesCacheKey.bind(this.updates);
  readonly getModuleUpdates = this.updates.getModuleUpdates.bind(this.updates);
  readonly getModuleUpdatesCacheKey = this.updates.getModuleUpdatesCacheKey.bind(this.updates);
  readonly moduleHasUpdates = this.updates.moduleHasUpdates.bind(this.updates);
  readonly invalidateCourseUpdates = this.updates.invalidateCourseUpdates.bind(this.updates);
  readonly invalidateModuleUpdates = this.updates.invalidateModuleUpdates.bind(this.updates);

  // Files and their sizes.
  readonly getDownloadSize = this.files.getDownloadSize.bind(this.files);
  readonly getModuleDownloadSize = this.files.getModuleDownloadSize.bind(this.files);
  readonly getModuleDownloadedSize = this.files.getModuleDownloadedSize.bind(this.files);
  readonly getModuleStoredSize = this.files.getModuleStoredSize.bind(this.files);
  readonly getModuleFiles = this.files.getModuleFiles.bind(this.files);
  readonly removeModuleFiles = this.files.removeModuleFiles.bind(this.files);

  // Downloads.
  readonly downloadModule = this.prefetches.downloadModule.bind(this.prefetches);
  readonly prefetchModule = this.prefetches.prefetchModule.bind(this.prefetches);
  readonly prefetchModules = this.prefetches.prefetchModules.bind(this.prefetches);
  readonly isBeingDownloaded = this.prefetches.isBeingDownloaded.bind(this.prefetches);
  readonly setOnProgress = this.prefetches.setOnProgress.bind(this.prefetches);
  readonly syncModule = this.prefetches.syncModule.bind(this.prefetches);
  readonly syncModules = this.prefetches.syncModules.bind(this.prefetches);

  constructor() {
    super('CoreCourseModulePrefetchDelegate');
  }

  initialize(): void {
    this.cache.followEvents();
  }

  getPrefetchHandlerFor(modName: string): CoreCourseModulePrefetchHandler | undefined {
    return this.getHandler(modName, true);
  }

  /** Always true, as all supported sites can tell what has changed. */
  canCheckUpdates(): boolean {
    return true;
  }

  async invalidateModules(modules: CoreCourseModuleData[], courseId: number): Promise<void> {
    await Promise.all([
      this.invalidateCourseUpdates(courseId),
      ...modules.map(async (module) => {
        const handler = this.getPrefetchHandlerFor(module.modname);
        // if this fails, the rest is still made old
        await handler?.invalidateModule?.(module, courseId).catch(() => undefined);
        this.invalidateModuleStatusCache(module);
      }),
    ]);
  }

  invalidateModuleStatusCache(module: CoreCourseModuleData): void {
    const handler = this.getPrefetchHandlerFor(module.modname);
    if (handler) this.cache.invalidate(handler.component, module.id);
  }
}

export const CoreCourseModulePrefetchDelegate = makeSingletonProxy(CoreCourseModulePrefetchDelegateService);
