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
export type { CoreCourseModuleListStatus, CoreCourseModuleStatusAndTime } from './course-module-prefetch-delegate/statuses';
export type { CoreCourseModuleUpdates, CoreCourseUpdatesMap } from './course-module-prefetch-delegate/updates';

/** What came of sending the data of an activity that were made offline. */
export interface CoreCourseModuleSyncResult {
  updated: boolean;
  warnings: string[];
}

/** Makes one type of activity available offline. `classes/` has bases for it. */
export interface CoreCourseModulePrefetchHandler extends CoreDelegateHandler {
  /** The type, such as "quiz". */
  modName: string;
  /** To which the files and stored answers of the type belong. */
  component: string;
  /** Matches the names of those changes on the site that make a download outdated. */
  updatesNames?: RegExp;
  /** Whether activities of the type don't count in the state of a section on the screen. */
  skipListStatus?: boolean;

  prefetch(module: CoreCourseModuleData, courseId?: number, single?: boolean, dirPath?: string): Promise<void>;
  /** As `prefetch`, but without waiting in the queue. */
  download?(module: CoreCourseModuleData, courseId: number, dirPath?: string): Promise<void>;
  /** What a download would fetch. */
  getDownloadSize(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<CoreFileSizeSum>;
  /** Bytes of the activity's files on the device. */
  getDownloadedSize?(module: CoreCourseModuleData, courseId: number): Promise<number>;
  getFiles?(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<CoreWSFile[]>;
  loadContents?(module: CoreCourseModuleData, courseId: number, ignoreCache?: boolean): Promise<void>;
  isDownloadable?(module: CoreCourseModuleData, courseId: number): Promise<boolean>;
  /** Corrects the state that the device remembers. */
  determineStatus?(module: CoreCourseModuleData, status: string, canCheck: boolean): string;
  /** Whether the site can tell what has changed in the activity. */
  canUseCheckUpdates?(module: CoreCourseModuleData, courseId: number): Promise<boolean>;
  /** Whether what has changed makes the download outdated. Asked instead of `updatesNames`. */
  hasUpdates?(module: CoreCourseModuleData, courseId: number, moduleUpdates?: CoreCourseModuleUpdates | false): Promise<boolean>;
  invalidateContent?(moduleId: number, courseId: number): Promise<void>;
  invalidateModule?(module: CoreCourseModuleData, courseId: number): Promise<void>;
  removeFiles?(module: CoreCourseModuleData, courseId: number): Promise<void>;
  /** Sends what was done offline. */
  sync?(module: CoreCourseModuleData, courseId: number, siteId?: string): Promise<CoreCourseModuleSyncResult | undefined>;
}

/**
 * Knows of every activity whether it can be downloaded, how far that is, what it costs and whether it is out of date.
 * The parts in `course-module-prefetch-delegate/` do the work.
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

  /** Sites have been able to for years. */
  canCheckUpdates(): boolean {
    return true;
  }

  async invalidateModules(modules: CoreCourseModuleData[], courseId: number): Promise<void> {
    await Promise.all([
      this.invalidateCourseUpdates(courseId),
      ...modules.map(async (module) => {
        const handler = this.getPrefetchHandlerFor(module.modname);
        await handler?.invalidateModule?.(module, courseId).catch(() => undefined); // the rest still helps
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
