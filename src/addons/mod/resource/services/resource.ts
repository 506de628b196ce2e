/*
 * Reads the records of file resources from the site, invalidates them and logs views. The records
 * are kept by `CoreCourseModuleRecords`, which is set up with the web service, the member of its
 * answer and a cache key prefix; several public members only hand on its methods. Reading and
 * invalidating go by course, and a single resource is then picked by its course module id.
 */
import { Injectable } from '@angular/core';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { CoreCourse, type CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_RESOURCE_COMPONENT } from '../constants';
import type { AddonModResourceResource } from '../types';

const COMPONENT = ADDON_MOD_RESOURCE_COMPONENT;

/** What the site knows of file resources. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceProvider {
  static readonly COMPONENT = COMPONENT;

  private readonly records = new CoreCourseModuleRecords<AddonModResourceResource>(
    'mod_resource_get_resources_by_courses',
    'resources',
    COMPONENT,
    `${COMPONENT}:resource:`,
  );

  /**
   * `get` and `invalidate` are bound because callers use them as methods of this service, where
   * `this` would no longer be `records`. Fields are initialised in order, so `records` has to stay
   * above them.
   */
  readonly getResourceDataByKey = this.records.get.bind(this.records);
  readonly getResourceCacheKey = this.records.getCacheKey;
  readonly invalidateResourceData = this.records.invalidate.bind(this.records);
  readonly isPluginEnabled = canDownloadFiles;

  getResourceData(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModResourceResource> {
    // `cmId` is compared with the `coursemodule` member, not with the id of the resource itself.
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  /** Has the resource, its files and its course module asked for again. */
  async invalidateContent(
    moduleId: number,
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    // Each of the three is stored apart: the records by course, the files by course module, and
    // the module by itself. Leaving one out would let old data stay in use.
    await CoreUtils.allPromises([
      this.invalidateResourceData(courseId, siteId),
      CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, moduleId),
      CoreCourse.invalidateModule(moduleId, siteId, 'resource'),
    ]);
  }

  /**
   * Takes the id of the resource, which `openModuleFile` passes as `module.instance`, and not the
   * course module id that the other methods here expect.
   */
  async logView(id: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_resource_view_resource', { resourceid: id }, COMPONENT, id, siteId);
  }
}

export const AddonModResource = makeSingletonProxy(AddonModResourceProvider);
