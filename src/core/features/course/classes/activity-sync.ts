import { CoreSyncBaseProvider } from '@/core/classes/sync-base';
import { CoreSites } from '@/core/services/sites';
import { CoreCourse } from '../services/course';
import { CoreCourseModulePrefetchDelegate, type CoreCourseModulePrefetchHandler } from '../services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '../types';

const FILES_UPDATES = /^.*files$/;

/** Base of the sync services of activities. */
export class CoreCourseActivitySyncBaseProvider<T = void> extends CoreSyncBaseProvider<T> {
  /** The type of the activity, such as "quiz". */
  protected override componentTranslatableString = 'activity';
  protected componentTranslateInternal?: string;

  override get componentTranslate(): string {
    this.componentTranslateInternal ??= CoreCourse.translateModuleName(this.componentTranslatableString);
    return this.componentTranslateInternal;
  }

  /**
   * Downloads an activity again after its data were sent, so that the copy on the device isn't outdated by the user's own changes.
   * When files have changed as well, somebody else was at work, and the user decides about the download. Answers whether there was one.
   *
   * @param regex Names of the changes that leave the decision to the user.
   */
  async prefetchAfterUpdate(
    prefetchHandler: CoreCourseModulePrefetchHandler,
    module: CoreCourseModuleData,
    courseId: number,
    regex: RegExp = FILES_UPDATES,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    if (siteId !== CoreSites.getCurrentSiteId()) return false; // downloads are a matter of the current account

    const { updates = [] } = await CoreCourseModulePrefetchDelegate.getModuleUpdates(module, courseId, true, siteId) ?? {};
    if (!updates.length || updates.some(({ name }) => name.search(regex) >= 0)) return false;

    await prefetchHandler.download?.(module, courseId);
    return true;
  }

  /** The same for a sync that only knows the activity's own id. Never rejects: what was sent is sent. */
  protected async prefetchInstanceAfterUpdate(
    prefetchHandler: CoreCourseModulePrefetchHandler, instanceId: number, siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    if (siteId !== CoreSites.getCurrentSiteId()) return;
    try {
      const { id, course, section } = await CoreCourse.getModuleBasicInfoByInstance(instanceId, prefetchHandler.modName, { siteId });
      const module = await CoreCourse.getModule(id, course, section, true, false, siteId);
      await this.prefetchAfterUpdate(prefetchHandler, module, course, undefined, siteId);
    } catch {
      // then the activity shows that its copy is out of date
    }
  }
}
