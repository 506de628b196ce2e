/*
 * Reads the records of pages from the site, has them renewed and logs views. `records` does the
 * reading and caching for one course at a time, and the public fields expose its methods under the
 * names of this feature. The screen, the prefetch handler and the scripts of site plugins share
 * this service.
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
import { ADDON_MOD_PAGE_COMPONENT } from '../constants';
import type { AddonModPagePage } from '../types';

const COMPONENT = ADDON_MOD_PAGE_COMPONENT;

/** What the site knows of pages. */
@Injectable({ providedIn: 'root' })
export class AddonModPageProvider {
  static readonly COMPONENT = COMPONENT;

  private readonly records = new CoreCourseModuleRecords<AddonModPagePage>(
    'mod_page_get_pages_by_courses',
    'pages',
    COMPONENT,
    `${COMPONENT}:page:`,
  );

  /**
   * Bound, because the method is called through this service and would otherwise get the wrong
   * `this`.
   */
  readonly getPageByKey = this.records.get.bind(this.records);
  readonly getPageCacheKey = this.records.getCacheKey;
  readonly invalidatePageData = this.records.invalidate.bind(this.records);
  readonly isPluginEnabled = canDownloadFiles;

  getPageData(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModPagePage> {
    // Looks the page up by its course module id, which differs from the page's own `id`.
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  /** Has the page, its files and its course module asked for again. */
  async invalidateContent(
    moduleId: number,
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    // The three are independent and start together. The record is invalidated by course, the files
    // and the module by course module id.
    await CoreUtils.allPromises([
      this.invalidatePageData(courseId, siteId),
      CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, moduleId),
      CoreCourse.invalidateModule(moduleId, siteId),
    ]);
  }

  async logView(id: number, siteId?: string): Promise<void> {
    // `id` is the page's own id, the module's `instance`, and not the course module id that
    // `getPageData` takes.
    await CoreCourseLogHelper.log('mod_page_view_page', { pageid: id }, COMPONENT, id, siteId);
  }
}

export const AddonModPage = makeSingletonProxy(AddonModPageProvider);
