import { BehaviorSubject } from 'rxjs';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import type { CoreCourseModuleData } from '../../types';
import type {
  CoreCourseModulePrefetchDelegateService,
  CoreCourseModuleSyncResult,
} from '../course-module-prefetch-delegate';
import type { CoreCourseModuleStatuses } from './statuses';

/** The progress of the download of a list. */
export interface CoreCourseModulesProgress {
  count: number;
  total: number;
}

type OnProgress = (progress: CoreCourseModulesProgress) => void;

interface Prefetch {
  progress: BehaviorSubject<CoreCourseModulesProgress>;
  promise: Promise<void>;
}

/** Downloads single activities and lists of them. */
export class CoreCoursePrefetches {
  /** The lists that are being downloaded, by site and by the id that the caller has passed. */
  private readonly running = new Map<string, Prefetch>();

  constructor(
    private readonly delegate: CoreCourseModulePrefetchDelegateService,
    private readonly statuses: CoreCourseModuleStatuses,
  ) {}

  async downloadModule(module: CoreCourseModuleData, courseId: number, dirPath?: string): Promise<void> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler) return;
    await sameAccount(() => this.syncModule(module, courseId));
    await handler.download?.(module, courseId, dirPath);
  }

  /** @param single Whether the user downloads only this activity. Then the download may ask the user something. */
  async prefetchModule(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<void> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler) return;
    await sameAccount(() => this.syncModule(module, courseId));
    await handler.prefetch(module, courseId, single);
  }

  /**
   * Sends the offline changes of an activity. Answers nothing if that fails: the changes then wait for the next sync.
   */
  async syncModule(module: CoreCourseModuleData, courseId: number): Promise<CoreCourseModuleSyncResult | undefined> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (!handler?.sync) return undefined;
    const result = await CoreUtils.ignoreErrors(handler.sync(module, courseId));
    // the handler of the download doesn't show the warnings itself
    void CoreRefusedWork.showWarnings(result?.warnings ?? []);
    this.delegate.invalidateModuleStatusCache(module);
    return result;
  }

  async syncModules(modules: CoreCourseModuleData[], courseId: number): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors(modules.map((module) => this.syncModule(module, courseId)));
    // if this fails, activities may count as outdated by mistake, but not the other way round
    await CoreUtils.ignoreErrors(this.delegate.invalidateCourseUpdates(courseId));
  }

  /** @param id If a list with the same id is being downloaded, the result of that download is answered. */
  prefetchModules(
    id: string,
    modules: CoreCourseModuleData[],
    courseId: number,
    onProgress?: OnProgress,
  ): Promise<void> {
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

  /** Calls the function with the current progress of a list, and after each activity. */
  setOnProgress(id: string, onProgress: OnProgress): void {
    this.running.get(keyOf(id))?.progress.subscribe(onProgress);
  }

  private async prefetchAll(
    modules: CoreCourseModuleData[],
    courseId: number,
    progress: BehaviorSubject<CoreCourseModulesProgress>,
  ): Promise<void> {
    const pending = new Set(modules.map(({ id }) => id));
    await CoreUtils.allPromises(
      modules.map(async (module) => {
        const handler = this.delegate.getPrefetchHandlerFor(module.modname);
        if (!handler || !(await sameAccount(() => this.statuses.isModuleDownloadable(module, courseId)))) return;

        await handler.prefetch(module, courseId);
        if (pending.delete(module.id)) progress.next({ count: progress.value.count + 1, total: modules.length });
      }),
    ).catch((error: unknown) => {
      // by itself, the reason of one activity sounds as if nothing had been downloaded
      throw CoreTextUtils.addTitleToError(error, Translate.instant('core.course.notalldownloaded'));
    });
  }
}

/**
 * Does the preparations of a download. If the user goes to another account meanwhile, this rejects, as the activity
 * would be downloaded for that account otherwise.
 */
async function sameAccount<T>(prepare: () => Promise<T>): Promise<T> {
  const siteId = CoreSites.getCurrentSiteId();
  const result = await prepare();
  if (siteId !== CoreSites.getCurrentSiteId()) throw new CoreCanceledError();
  return result;
}

function keyOf(id: string): string {
  return `${CoreSites.getCurrentSiteId()}#${id}`;
}
