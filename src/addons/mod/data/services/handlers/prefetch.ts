/*
 * Makes databases available offline, reports whether they can be downloaded, and sends pending
 * changes. getDatabaseInfo is the common core: it loads the database, then its groups, then the
 * entries of each group, and collects the files on the way. Listing files tolerates a partly
 * failed load, while a download does not. The download reads through the network, then requests
 * the remaining data with the ids it got, such as fields, access information, single entries and
 * comments. The strategy and the site travel in the options object passed to these calls.
 */
import { Injectable } from '@angular/core';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreFileEntry, CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreGroups } from '@/core/services/groups';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_DATA_PREFETCH } from '../../constants';
import type { AddonModDataDatabaseRecord, AddonModDataEntryRecord, AddonModDataReadOptions } from '../../types';
import { AddonModData } from '../data';
import { AddonModDataSync } from '../data-sync';

/** The data of a database that are needed offline. */
interface DatabaseInfo {
  database: AddonModDataDatabaseRecord;
  groupIds: number[];
  /** Each entry is only listed once, even if it is in the lists of several groups. */
  entries: AddonModDataEntryRecord[];
  files: CoreWSFile[];
}

/** Downloads databases with all their entries. */
@Injectable({ providedIn: 'root' })
export class AddonModDataPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Runs after the base constructor, so properties of the constant replace those of the same
    // name that were set there.
    Object.assign(this, ADDON_MOD_DATA_PREFETCH);
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    // When groups or entries can't be loaded, the list still holds the intro files. Only a failure
    // to load the database itself rejects.
    return (await this.getDatabaseInfo(module, courseId, true)).files;
  }

  override async getIntroFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    // A failed request doesn't reject here. The base method is then called without a loaded
    // database and has only the module to work with.
    return this.getIntroFilesFromInstance(
      module,
      await CoreUtils.ignoreErrors(AddonModData.getDatabase(courseId, module.id)),
    );
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await AddonModData.invalidateContent(moduleId, courseId);
  }

  override async invalidateModule(module: CoreCourseModuleData, courseId = module.course): Promise<void> {
    // The access information is stored by database id, so it is skipped when the module has no
    // instance. Promise.all accepts the plain value that remains in that case.
    await Promise.all([
      AddonModData.invalidateDatabaseData(courseId),
      module.instance && AddonModData.invalidateDatabaseAccessInformationData(module.instance),
    ]);
  }

  override async isDownloadable(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    const options = { cmId: module.id, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
    const {
      id,
      timeavailablefrom: from,
      timeavailableto: to,
    } = await AddonModData.getDatabase(courseId, module.id, options);
    // Has to wait for the database, because the request needs its id and not the course module id.
    const { timeavailable } = await AddonModData.getDatabaseAccessInformation(id, options);
    const now = CoreSiteClock.timestamp();
    // The site's own answer wins if it is positive. Otherwise the dates decide, and a bound of 0
    // or a missing one doesn't count. With from = 100 and to = 200, a time of 200 is still allowed
    // and 201 is not; with to = 0, every time from 100 on is allowed.
    return timeavailable || !((from && now < from) || (to && now > to));
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchDatabase(module, courseId, siteId));
  }

  async sync(
    module: CoreCourseModuleData,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCourseModuleSyncResult> {
    // The database is only requested if the module doesn't carry its id. Entries are synchronised
    // by database id, ratings by course module id.
    const dataId = module.instance ?? (await AddonModData.getDatabase(courseId, module.id, { siteId })).id;
    const results = await Promise.all([
      AddonModDataSync.syncDatabase(dataId, siteId),
      AddonModDataSync.syncRatings(module.id, true, siteId),
    ]);
    // One of the two being updated is enough, and the warnings of both are joined into one list.
    return { updated: results.some(({ updated }) => updated), warnings: results.flatMap(({ warnings }) => warnings) };
  }

  /**
   * @param isIncompleteFine If loading a part fails, whether to answer the rest. If the database itself can't be
   * loaded, the function fails in any case.
   */
  private async getDatabaseInfo(
    module: CoreCourseModuleData,
    courseId: number,
    isIncompleteFine: boolean,
    options: AddonModDataReadOptions = {},
  ): Promise<DatabaseInfo> {
    // Options come last, so a cmId given by the caller would replace that of the module.
    const readOptions = { cmId: module.id, ...options };
    const database = await AddonModData.getDatabase(courseId, module.id, readOptions);
    // Built before the try block, so that the database and its intro files survive a failure in
    // the later steps.
    const info: DatabaseInfo = {
      database,
      groupIds: [],
      entries: [],
      files: this.getIntroFilesFromInstance(module, database),
    };
    try {
      const { groups } = await CoreGroups.getActivityGroupInfo(module.id, false, undefined, options.siteId);
      // Without groups, the single id 0 makes the code below send one request for all participants
      // instead of none.
      info.groupIds = groups.length ? groups.map(({ id }) => id) : [0];
      // If one group fails, the entries of the others are dropped too, since nothing is stored
      // until all requests have succeeded.
      const entries = await Promise.all(
        info.groupIds.map((groupId) => AddonModData.fetchAllEntries(database.id, { ...readOptions, groupId })),
      );
      // An entry with id 7 in the lists of groups 3 and 4 is kept once, so its files are also
      // collected only once below.
      info.entries = CoreUtils.uniqueArray(entries.flat(), 'id');
      info.files.push(...info.entries.flatMap(filesOf));
    } catch (error) {
      if (!isIncompleteFine) throw error;
    }
    return info;
  }

  private async prefetchDatabase(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    const options = { cmId: module.id, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
    const {
      database: { id, comments },
      groupIds,
      entries,
      files,
    } = await this.getDatabaseInfo(module, courseId, false, options);
    // The setting of the database is tested first, so the site is not asked when the database has
    // no comments.
    const hasComments = !!comments && !(await CoreComments.areCommentsDisabled(siteId));
    // These requests can run side by side, as the ids they need are known by now. For groups 3 and
    // 4, access information is requested for 0, 3 and 4; for the list [0], the set leaves a single
    // request. A failure to load the course is ignored and doesn't make the download fail.
    await CoreUtils.allPromises([
      AddonModData.getFields(id, options),
      CoreFilepool.addFilesToQueue(siteId, files, this.component, module.id),
      // includes the group 0, which the page of an entry uses
      ...[...new Set([0, ...groupIds])].map((groupId) =>
        AddonModData.getDatabaseAccessInformation(id, { ...options, groupId }),
      ),
      ...entries.map(({ id: entryId }) => AddonModData.getEntry(id, entryId, options)),
      ...(hasComments
        ? entries.map(({ id: entryId }) =>
            CoreComments.getComments(
              'module',
              module.id,
              'mod_data',
              entryId,
              'database_entry',
              0,
              siteId,
              options.readingStrategy,
            ),
          )
        : []),
      CoreCourse.getModuleBasicInfoByInstance(id, 'data', { siteId }),
      CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, siteId)),
    ]);
  }
}

export const AddonModDataPrefetchHandler = makeSingletonProxy(AddonModDataPrefetchHandlerService);

/**
 * Fields without content or without files add nothing. File entries that are not files of the site
 * are filtered out, because only the latter can be put in the download queue.
 */
const filesOf = ({ contents }: AddonModDataEntryRecord): CoreWSFile[] =>
  Object.values(contents)
    .flatMap((content) => content?.files ?? [])
    .filter((file: CoreFileEntry): file is CoreWSFile => !CoreUtils.isFileEntry(file));
