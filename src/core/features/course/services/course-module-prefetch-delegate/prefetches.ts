import { BehaviorSubject } from 'rxjs';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreCourseModuleData } from '../../types';
import type { CoreCourseModulePrefetchDelegateService, CoreCourseModuleSyncResult } from '../course-module-prefetch-delegate';
import type { CoreCourseModuleStatuses } from './statuses';

/** How many activities of a list have been downloaded. */
export interface CoreCourseModulesProgress {
  count: number;
  total: number;
}

type OnProgress = (progress: CoreCourseModulesProgress) => void;

interface Prefetch {
  progress: BehaviorSubject<CoreCourseModulesProgress>;
  promise: Promise<void>;
}

/** Downloads activities, alone or many together. */
export class CoreCoursePrefetches {
  /** Lists that are being downloaded, by site and the id that their caller gave. */
  private readonly running = new Map<string, Prefetch>();

  constructor(
    private readonly delegate: CoreCourseModulePrefetchDelegateService, private readonly statuses: CoreCourseModuleStatuses,
  ) {}

  async downloadModule(module: CoreCourseModuleData, courseId: number, dirPath?: string): Promise<void> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler) return;
    await sameAccount(() => this.syncModule(module, courseId));
    await handler.download?.(module, courseId, dirPath);
  }

  /** @param single Whether the user wants this activity alone, and can be asked something. */
  async prefetchModule(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<void> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler) return;
    await sameAccount(() => this.syncModule(module, courseId));
    await handler.prefetch(module, courseId, single);
  }

  /** Sends what was done in an activity offline. Answers nothing when that fails: the data stay for the next time. */
  async syncModule(module: CoreCourseModuleData, courseId: number): Promise<CoreCourseModuleSyncResult | undefined> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler?.sync) return undefined;
    const result = await CoreUtils.ignoreErrors(handler.sync(module, courseId));
    void CoreRefusedWork.showWarnings(result?.warnings ?? []); // nobody else does
    this.delegate.invalidateModuleStatusCache(module);
    return result;
  }

  async syncModules(modules: CoreCourseModuleData[], courseId: number): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors(modules.map((module) => this.syncModule(module, courseId)));
    await CoreUtils.ignoreErrors(this.delegate.invalidateCourseUpdates(courseId)); // an old answer only makes more outdated than is
  }

  /** @param id Whoever asks for the same list while it is being downloaded joins that download. */
  prefetchModules(id: string, modules: CoreCourseModuleData[], courseId: number, onProgress?: OnProgress): Promise<void> {
    const key = keyOf(id);
    let prefetch = this.running.get(key);
    if (!prefetch) {
      const progress = new BehaviorSubject<CoreCourseModulesProgress>({ count: 0, total: modules.length });
      const promise = this.prefetchAll(modules, courseId, progress).finally(() => {
        this.running.delete(key);
        progress.complete();
      });
      prefetch = { progress, promise };
      this.running.set(key, prefetch);
    }
    if (onProgress) prefetch.progress.subscribe(onProgress);
    return prefetch.promise;
  }

  isBeingDownloaded(id: string): boolean {
    return this.running.has(keyOf(id));
  }

  /** Tells how far a list is, now and with each activity. */
  setOnProgress(id: string, onProgress: OnProgress): void {
    this.running.get(keyOf(id))?.progress.subscribe(onProgress);
  }

  private async prefetchAll(
    modules: CoreCourseModuleData[], courseId: number, progress: BehaviorSubject<CoreCourseModulesProgress>,
  ): Promise<void> {
    const pending = new Set(modules.map(({ id }) => id));
    await CoreUtils.allPromises(modules.map(async (module) => {
      const handler = this.delegate.getPrefetchHandlerFor(module.modname);
      if (!handler || !await sameAccount(() => this.statuses.isModuleDownloadable(module, courseId))) return;

      await handler.prefetch(module, courseId);
      if (pending.delete(module.id)) progress.next({ count: progress.value.count + 1, total: modules.length });
    }));
  }
}

/** Does what a download needs first. When the user goes to another account meanwhile, that one must not get the activity. */
async function sameAccount<T>(prepare: () => Promise<T>): Promise<T> {
  const siteId = CoreSites.getCurrentSiteId();
  const result = await prepare();
  if (siteId !== CoreSites.getCurrentSiteId()) throw new CoreCanceledError();
  return result;
}

function keyOf(id: string): string {
  return `${CoreSites.getCurrentSiteId()}#${id}`;
}
