import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSyncBaseProvider, type CoreSyncTable, explainNoEntry, isGone } from '@/core/classes/sync-base';
import { CoreFile } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { GONE_CODES } from '@/protocol';
import { CoreCourse } from '../services/course';
import {
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulePrefetchHandler,
} from '../services/course-module-prefetch-delegate';
import { CoreCourseSync } from '../services/course-sync';
import type { CoreCourseModuleData } from '../types';
import { isModuleNotFound } from './module-not-found';
import { findWaitingActivity } from './waiting-activity';

const FILES_UPDATES = /^.*files$/;

/** A table in which the changes of activities wait to be sent. */
export interface CoreCourseActivityTable<R extends object = object> extends CoreSyncTable<R> {
  /** The column with the id of the activity (not that of the course module). */
  idColumn: string;
  /** Deletes everything else that the device has stored for a row. */
  deleteMore?(record: R, siteId: string): Promise<unknown>;
}

/** Base of the sync services of activities. */
export class CoreCourseActivitySyncBaseProvider<T = void> extends CoreSyncBaseProvider<T> {
  /** The type of the activity, such as "quiz". */
  protected override componentTranslatableString = 'activity';
  protected componentTranslateInternal?: string;
  /** The tables with the changes that the service sends. */
  protected readonly tables: readonly CoreCourseActivityTable[] = [];

  override get componentTranslate(): string {
    this.componentTranslateInternal ??= CoreCourse.translateModuleName(this.componentTranslatableString);
    return this.componentTranslateInternal;
  }

  /**
   * Syncs an activity in the background. If it was deleted on the site, its changes can't be sent any more, and no page
   * shows them. So they are kept with the refused work. If the user may not enter the activity at the moment, the
   * changes go on waiting.
   *
   * @param id Id of the activity (not that of the course module).
   */
  protected async syncUnlessDeleted<Result extends { warnings: string[] } | undefined>(
    id: number,
    siteId: string,
    sync: () => Promise<Result>,
  ): Promise<Result | undefined> {
    const { courseId, name } = await findWaitingActivity(this.tables, this.componentTranslatableString, id, siteId);
    try {
      const result = await sync();
      // If the activity was deleted, it has no page that could show the warnings. So the course shows them.
      if (result?.warnings.length && (await this.isDeleted(id, siteId)))
        await CoreCourseSync.keepSyncWarnings(courseId, result.warnings.splice(0), siteId);
      return result;
    } catch (error) {
      if (!CoreNetwork.isOnline()) throw error;
      if (!(await this.isDeleted(id, siteId)))
        throw isModuleNotFound(error) ? new CoreError(Translate.instant('core.workwaits')) : explainNoEntry(error);
      await CoreCourseSync.keepSyncWarnings(courseId, await this.refuseAll(id, name, siteId), siteId);
      return undefined;
    }
  }

  /**
   * After a sync, downloads an activity again, as the user's own changes have made the download outdated. If files have
   * changed as well, somebody else has edited the activity, and the user decides whether to download it. Answers
   * whether it was downloaded.
   *
   * @param regex Matches the names of changes after which the user has to decide.
   */
  async prefetchAfterUpdate(
    prefetchHandler: CoreCourseModulePrefetchHandler,
    module: CoreCourseModuleData,
    courseId: number,
    regex: RegExp = FILES_UPDATES,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    // only the current account has downloads that can be updated
    if (siteId !== CoreSites.getCurrentSiteId()) return false;

    const { updates = [] } =
      (await CoreCourseModulePrefetchDelegate.getModuleUpdates(module, courseId, true, siteId)) ?? {};
    if (!updates.length || updates.some(({ name }) => name.search(regex) >= 0)) return false;

    await prefetchHandler.download?.(module, courseId);
    return true;
  }

  /** As `prefetchAfterUpdate`, when only the id of the activity is known. Never rejects, as the changes were sent. */
  protected async prefetchInstanceAfterUpdate(
    prefetchHandler: CoreCourseModulePrefetchHandler,
    instanceId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    if (siteId !== CoreSites.getCurrentSiteId()) return;
    try {
      const { id, course, section } = await CoreCourse.getModuleBasicInfoByInstance(
        instanceId,
        prefetchHandler.modName,
        { siteId },
      );
      const module = await CoreCourse.getModule(id, course, section, true, false, siteId);
      await this.prefetchAfterUpdate(prefetchHandler, module, course, undefined, siteId);
    } catch {
      // the activity then shows that its download is outdated
    }
  }

  /**
   * Whether something has changed since the last sync. Syncs store their time even if there was nothing to send, and a
   * change after it must not wait for the next regular sync.
   *
   * @param changes Those that wait. Their times are in seconds.
   */
  protected async hasChangedSinceSync(
    id: number,
    changes: { timemodified?: number | null }[],
    siteId?: string,
  ): Promise<boolean> {
    const time = Math.round((await this.getSyncTime(id, siteId)) / 1000); // rounded as the times of the changes are
    return changes.some(({ timemodified }) => (timemodified ?? 0) > time);
  }

  /**
   * Whether an activity was deleted. Lists of the site don't tell that, as they also leave out hidden activities, and
   * those in courses that the user has left. So the site is asked for this one.
   */
  private async isDeleted(id: number, siteId: string): Promise<boolean> {
    // without an id, the site can't be asked
    if (!id) return false;
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    return CoreCourse.getModuleBasicInfoByInstance(id, this.componentTranslatableString, options).then(
      () => false,
      isGone,
    );
  }

  /** Moves all changes of an activity to the refused work. Answers the warnings for the user. */
  private async refuseAll(id: number, name: string, siteId: string): Promise<string[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const refusal = new CoreWSError({ errorcode: GONE_CODES[0] });
    const result = { updated: false, warnings: [] };
    for (const table of this.tables) {
      for (const record of await db.getRecords(table.table, { [table.idColumn]: id })) {
        const folders = (await table.getFolders?.(record, siteId)) ?? [];
        await this.sendStoredChange(result, name, { ...table, siteId, key: { ...record } }, () =>
          Promise.reject(refusal),
        );
        await table.deleteMore?.(record, siteId);
        // most changes have no such folders
        await CoreUtils.allPromisesIgnoringErrors(folders.map((folder) => CoreFile.removeDir(folder)));
      }
    }
    return result.warnings;
  }
}
