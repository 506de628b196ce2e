import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSyncBaseProvider, type CoreSyncTable, explainNoEntry } from '@/core/classes/sync-base';
import { CoreFile } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { GONE_CODES } from '@/protocol';
import { CoreCourse } from '../services/course';
import { CoreCourseModulePrefetchDelegate, type CoreCourseModulePrefetchHandler } from '../services/course-module-prefetch-delegate';
import { CoreCourseSync } from '../services/course-sync';
import type { CoreCourseModuleData } from '../types';
import { isModuleNotFound } from './module-not-found';
import { findWaitingActivity } from './waiting-activity';

const FILES_UPDATES = /^.*files$/;

/** A table in which changes of activities wait. */
export interface CoreCourseActivityTable<R extends object = object> extends CoreSyncTable<R> {
  /** The column with the activity's own id. */
  idColumn: string;
  /** Deletes what else the device has of a row. */
  deleteMore?(record: R, siteId: string): Promise<unknown>;
}

/** Base of the sync services of activities. */
export class CoreCourseActivitySyncBaseProvider<T = void> extends CoreSyncBaseProvider<T> {
  /** The type of the activity, such as "quiz". */
  protected override componentTranslatableString = 'activity';
  protected componentTranslateInternal?: string;
  /** Where the changes wait that the service sends. */
  protected readonly tables: readonly CoreCourseActivityTable[] = [];

  override get componentTranslate(): string {
    this.componentTranslateInternal ??= CoreCourse.translateModuleName(this.componentTranslatableString);
    return this.componentTranslateInternal;
  }

  /**
   * Synchronises an activity for which something waits, in the background. When it was deleted on the site, all that waits for it goes to
   * the refused work: nobody could send it any more, and no page shows it. While the user may not enter the activity, it goes on waiting.
   *
   * @param id The activity's own id.
   */
  protected async syncUnlessDeleted<Result extends { warnings: string[] } | undefined>(
    id: number, siteId: string, sync: () => Promise<Result>,
  ): Promise<Result | undefined> {
    const { courseId, name } = await findWaitingActivity(this.tables, this.componentTranslatableString, id, siteId);
    try {
      const result = await sync();
      // no page of the activity will ever tell them, if that is why the site has refused something
      if (result?.warnings.length && await this.isDeleted(id, siteId)) await CoreCourseSync.keepSyncWarnings(courseId, result.warnings, siteId);
      return result;
    } catch (error) {
      if (!CoreNetwork.isOnline()) throw error;
      if (!await this.isDeleted(id, siteId)) throw isModuleNotFound(error) ? new CoreError(Translate.instant('core.workwaits')) : explainNoEntry(error);
      await CoreCourseSync.keepSyncWarnings(courseId, await this.refuseAll(id, name, siteId), siteId);
      return undefined;
    }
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

  /**
   * Whether something has changed since the last sync. For activities whose pages tell when the device was last compared with the site: that
   * also counts when there was nothing to send, and must not put off what was done a moment later.
   *
   * @param attempts What waits, with times in seconds by the device's clock.
   */
  protected async hasChangedSinceSync(id: number, attempts: { timemodified: number }[], siteId?: string): Promise<boolean> {
    const time = await this.getSyncTime(id, siteId);
    return attempts.some(({ timemodified }) => (timemodified + 1) * 1000 > time);
  }

  /** Whether the site says so. Activities that are merely hidden, or in a course that the user is off, are missing in its lists, too. */
  private async isDeleted(id: number, siteId: string): Promise<boolean> {
    if (!id) return false; // nobody knows which one it is
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    return CoreCourse.getModuleBasicInfoByInstance(id, this.componentTranslatableString, options)
      .then(() => false, (error: unknown) => GONE_CODES.includes(getErrorCode(error) ?? ''));
  }

  /** Answers what to tell the user. */
  private async refuseAll(id: number, name: string, siteId: string): Promise<string[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const refusal = new CoreWSError({ errorcode: GONE_CODES[0] });
    const result = { updated: false, warnings: [] };
    for (const table of this.tables) {
      for (const record of await db.getRecords(table.table, { [table.idColumn]: id })) {
        const folders = await table.getFolders?.(record, siteId) ?? [];
        await this.sendStoredChange(result, name, { ...table, siteId, key: { ...record } }, () => Promise.reject(refusal));
        await table.deleteMore?.(record, siteId);
        await CoreUtils.allPromisesIgnoringErrors(folders.map((folder) => CoreFile.removeDir(folder))); // most have none
      }
    }
    return result.warnings;
  }
}
