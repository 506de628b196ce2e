/*
 * Lists and downloads what is needed to use an assignment without a connection. `getFiles` only
 * collects the files, while `prefetch` has the base class run `prefetchAssign`, which reads the
 * answers from the site and queues the files. Both branch on whether the user can view the
 * submissions of others: if so they go through the participants, otherwise they read just the
 * user's own work. The reading of submissions is left to the functions in `prefetch/submissions`.
 */
import { Injectable } from '@angular/core';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_ASSIGN_PREFETCH } from '../../constants';
import type { AddonModAssignAssign } from '../../types';
import { AddonModAssign } from '../assign';
import { AddonModAssignHelper } from '../assign-helper';
import { AddonModAssignSync } from '../assign-sync';
import { hidesNames } from '../assign/states';
import { getSubmissionFiles, isNoPermissionError, prefetchSubmissions } from './prefetch/submissions';

/** Downloads assignments: for students their own work, for teachers that of everybody. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Runs after `super()`, so these values replace any that the base class has set under the same
    // names.
    Object.assign(this, ADDON_MOD_ASSIGN_PREFETCH);
  }

  /** Only for students, as the site doesn't tell teachers what others have changed. */
  async canUseCheckUpdates(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    // Any failure counts as a no, so checking for updates is never offered on the strength of an
    // incomplete answer.
    try {
      const { id } = await AddonModAssign.getAssignment(courseId, module.id);
      if ((await AddonModAssign.getSubmissions(id, { cmId: module.id })).canviewsubmissions) return false;
      // The result isn't used. The call is made because it fails when the status can't be read,
      // and the answer is then false.
      await AddonModAssign.getSubmissionStatus(id, { cmId: module.id });
      return true;
    } catch {
      return false;
    }
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    try {
      const assign = await AddonModAssign.getAssignment(courseId, module.id);
      const { canviewsubmissions, submissions } = await AddonModAssign.getSubmissions(assign.id, { cmId: module.id });
      // For a teacher, the attachments in each person's status are skipped by the last argument,
      // as they would come back once per person. For a student they are included, and may repeat
      // the assignment's own files until the list is made unique by URL.
      const files = [
        ...this.getOwnFiles(module, assign),
        ...(canviewsubmissions
          ? (
              await Promise.all(
                (await AddonModAssignHelper.getSubmissionsUserData(assign, submissions)).map(({ submitid, blindid }) =>
                  getSubmissionFiles(assign, { userId: submitid, isBlind: !!blindid }, true).catch((error: unknown) => {
                    // Somebody whose work the user may not read just adds no files. Any other
                    // error rejects the whole `Promise.all`, and the outer `catch` then answers an
                    // empty list, without the assignment's own files.
                    if (isNoPermissionError(error)) return [];
                    throw error;
                  }),
                ),
              )
            ).flat()
          : await getSubmissionFiles(assign, { isBlind: hidesNames(assign) })),
      ];
      // the site may list a file of the assignment twice
      return CoreUtils.uniqueArray(files, 'fileurl');
    } catch {
      // the download itself reports the error
      return [];
    }
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModAssign.invalidateContent(moduleId, courseId);
  }

  async sync(module: CoreCourseModuleData, _courseId: number, siteId?: string): Promise<CoreCourseModuleSyncResult> {
    // Synchronising goes by the id of the assignment, which is the module's `instance`. The other
    // methods here pass `module.id`, the id of the course module.
    return AddonModAssignSync.syncAssign(module.instance ?? 0, siteId);
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    // The base class supplies the id of the site, which is handed on to each read so that the
    // whole download belongs to one site.
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchAssign(module, courseId, siteId));
  }

  private async prefetchAssign(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // Stored answers must not be used here, or a repeated download would keep old data.
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
    // Has to come first, because the steps below need the assignment's id and its lists of files.
    const assign = await AddonModAssign.getAssignment(courseId, module.id, options);
    // These run side by side, and apart from the record of the course, a failure of any of them
    // makes the download fail.
    await Promise.all([
      prefetchSubmissions(assign, { ...options, cmId: module.id }),
      CoreCourse.getModuleBasicInfoByInstance(assign.id, 'assign', options),
      // the record of the course is only needed for some texts of the app
      CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, siteId)),
      CoreFilepool.addFilesToQueue(siteId, this.getOwnFiles(module, assign), this.component, module.id),
    ]);
  }

  /** The files that the assignment itself brings. */
  private getOwnFiles(module: CoreCourseModuleData, assign: AddonModAssignAssign): CoreWSFile[] {
    // A missing list counts as empty. The same file may occur more than once: `getFiles` removes
    // repeats, while the download queues the list as it is.
    return [
      ...(assign.introattachments ?? []),
      ...this.getIntroFilesFromInstance(module, assign),
      ...(assign.activityattachments ?? []),
    ];
  }
}

export const AddonModAssignPrefetchHandler = makeSingletonProxy(AddonModAssignPrefetchHandlerService);
