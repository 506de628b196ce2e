/*
 * Reads the records of folders course by course, invalidates them and logs views. Reading and
 * invalidating share one records object, so both work with the same web service and cache keys.
 */
import { Injectable } from '@angular/core';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import { CoreCourse, type CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FOLDER_COMPONENT } from '../constants';
import type { AddonModFolderFolder } from '../types';

const COMPONENT = ADDON_MOD_FOLDER_COMPONENT;

/** What the site knows of folders. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderProvider {
  static readonly COMPONENT = COMPONENT;

  private readonly records = new CoreCourseModuleRecords<AddonModFolderFolder>(
    'mod_folder_get_folders_by_courses',
    'folders',
    COMPONENT,
    `${COMPONENT}:folder:`,
  );

  /**
   * Bound, because a method taken off its object loses its `this`. These fields must stay below
   * `records`, since initialisers run from top to bottom.
   */
  readonly getFolderByKey = this.records.get.bind(this.records);
  readonly getFolderCacheKey = this.records.getCacheKey;
  readonly invalidateFolderData = this.records.invalidate.bind(this.records);

  /**
   * Looks for the id of the course module, in the field `coursemodule`. The folder's own `id` is
   * another number, and is the one that logView() needs.
   */
  getFolder(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModFolderFolder> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  async invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    // The folder's record and the course module are invalidated separately, so dropping just one
    // could leave the other outdated.
    await CoreUtils.allPromises([
      this.invalidateFolderData(courseId, siteId),
      CoreCourse.invalidateModule(moduleId, siteId),
    ]);
  }

  async logView(id: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_folder_view_folder', { folderid: id }, COMPONENT, id, siteId);
  }
}

export const AddonModFolder = makeSingletonProxy(AddonModFolderProvider);
