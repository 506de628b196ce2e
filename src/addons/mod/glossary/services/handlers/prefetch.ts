/*
 * Downloads a glossary with its entries, comments, files and user pictures, and tells which files
 * that takes. Both the listing in getFiles and the download use getFilesFromGlossaryAndEntries, so
 * they count the same kinds of files. A download runs from prefetch through prefetchPackage to
 * prefetchGlossary, which reads the lists side by side and hands the entries of the list by letter
 * to prefetchEntries. Syncing is a separate path for entries and ratings.
 */
import { Injectable } from '@angular/core';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { getOfferedLists } from '../../classes/browse-modes';
import { ADDON_MOD_GLOSSARY_PREFETCH } from '../../constants';
import type { AddonModGlossaryEntry, AddonModGlossaryListOptions, AddonModGlossaryRecord } from '../../types';
import { AddonModGlossary } from '../glossary';
import { AddonModGlossarySync } from '../glossary-sync';

/** Makes glossaries available offline: all entries in each order, with all that belongs to them. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Runs after the base constructor, so these values replace fields of the same name that it has
    // set.
    Object.assign(this, ADDON_MOD_GLOSSARY_PREFETCH);
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    try {
      const glossary = await AddonModGlossary.getGlossary(courseId, module.id);
      // The entries are awaited within the try block, so a failed request for them also ends in
      // the empty list.
      return this.getFilesFromGlossaryAndEntries(
        module,
        glossary,
        await this.getAllEntries(glossary, { cmId: module.id }),
      );
    } catch {
      // the size is not known then
      return [];
    }
  }

  getFilesFromGlossaryAndEntries(
    module: CoreCourseModuleData,
    glossary: AddonModGlossaryRecord,
    entries: AddonModGlossaryEntry[],
  ): CoreWSFile[] {
    // Entries may come without either list, hence the defaults; one with two attachments and one
    // inline file adds three. Nothing is sorted out here, so a file named twice is listed twice.
    const files = entries.flatMap(({ attachments = [], definitioninlinefiles = [] }) => [
      ...attachments,
      ...definitioninlinefiles,
    ]);
    return [...this.getIntroFilesFromInstance(module, glossary), ...files];
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await AddonModGlossary.invalidateContent(moduleId, courseId);
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchGlossary(module, courseId, siteId));
  }

  async sync(
    module: CoreCourseModuleData,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCourseModuleSyncResult> {
    // Entries are synced by the id of the glossary, ratings by that of the course module. The
    // glossary is asked for only if the module doesn't bring its instance id.
    const glossaryId = module.instance ?? (await AddonModGlossary.getGlossary(courseId, module.id, { siteId })).id;
    const results = await Promise.all([
      AddonModGlossarySync.syncGlossaryEntries(glossaryId, undefined, siteId),
      AddonModGlossarySync.syncRatings(module.id, undefined, siteId),
    ]);
    return { updated: results.some(({ updated }) => updated), warnings: results.flatMap(({ warnings }) => warnings) };
  }

  private getAllEntries(
    { id }: AddonModGlossaryRecord,
    options: AddonModGlossaryListOptions,
  ): Promise<AddonModGlossaryEntry[]> {
    return AddonModGlossary.fetchAllEntries((page) => AddonModGlossary.getEntriesByLetter(id, page), options);
  }

  private async prefetchGlossary(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // A download has to renew what is stored, so the lists are read from the network even if the
    // device has them.
    const options = { cmId: module.id, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
    const glossary = await AddonModGlossary.getGlossary(courseId, module.id, { siteId });
    const { id, browsemodes } = glossary;
    // The list by letter is left out because getAllEntries reads it below, whatever the browse
    // modes are, and its entries are needed for the files and comments.
    const otherLists = getOfferedLists(browsemodes).filter(({ viewMode }) => viewMode !== 'letter');
    // A failure in one of these makes the whole download fail, apart from the course, whose errors
    // are ignored. The two calls for basic module info ask for what the link handlers of the form
    // and of entries read with the cache preferred.
    await Promise.all([
      ...otherLists.map((list) => AddonModGlossary.fetchAllEntries((page) => list.read(id, page), options)),
      this.getAllEntries(glossary, options).then((entries) => this.prefetchEntries(module, glossary, entries, siteId)),
      AddonModGlossary.getAllCategories(id, options),
      CoreCourse.getModuleBasicInfo(module.id, { siteId }),
      CoreCourse.getModuleBasicInfoByInstance(id, 'glossary', { siteId }),
      CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, siteId)),
    ]);
  }

  /** What belongs to the entries. */
  private async prefetchEntries(
    module: CoreCourseModuleData,
    glossary: AddonModGlossaryRecord,
    entries: AddonModGlossaryEntry[],
    siteId: string,
  ): Promise<void> {
    // The site is asked only if the glossary allows comments. Each entry then costs a request of
    // its own, so 40 entries mean 40 requests.
    const hasComments = !!glossary.allowcomments && !(await CoreComments.areCommentsDisabled(siteId));
    await Promise.all([
      ...(hasComments
        ? entries.map((entry) =>
            CoreComments.getComments(
              'module',
              glossary.coursemodule,
              'mod_glossary',
              entry.id,
              'glossary_entry',
              0,
              siteId,
              CoreSitesReadingStrategy.ONLY_NETWORK,
            ),
          )
        : []),
      CoreFilepool.addFilesToQueue(
        siteId,
        this.getFilesFromGlossaryAndEntries(module, glossary, entries),
        this.component,
        module.id,
      ),
      CoreUser.prefetchUserAvatars(entries, 'userpictureurl', siteId),
    ]);
  }
}

export const AddonModGlossaryPrefetchHandler = makeSingletonProxy(AddonModGlossaryPrefetchHandlerService);
