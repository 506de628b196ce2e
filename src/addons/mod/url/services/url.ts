/*
 * Gives the rest of the app its access to URL activities: reading them by course, dropping what is
 * cached, logging a view and guessing an icon. Reads and invalidations share one `records` object,
 * so both work on the same cache keys.
 */
import { Injectable } from '@angular/core';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import { CoreCourse, type CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_URL_COMPONENT } from '../constants';
import type { AddonModUrlUrl } from '../types';
import { getFinalDisplayType } from './final-display-type';

const COMPONENT = ADDON_MOD_URL_COMPONENT;

/** What the site knows of URL activities. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlProvider {
  static readonly COMPONENT = COMPONENT;

  /**
   * Must stay above the fields that read `this.records`, because class fields are initialised in
   * the order in which they are written.
   */
  private readonly records = new CoreCourseModuleRecords<AddonModUrlUrl>(
    'mod_url_get_urls_by_courses',
    'urls',
    COMPONENT,
    `${COMPONENT}:url:`,
  );

  readonly getFinalDisplayType = getFinalDisplayType;
  /**
   * Bound, because the method is called as a member of this class and would otherwise get the
   * wrong `this`.
   */
  readonly getUrlDataByKey = this.records.get.bind(this.records);
  readonly getUrlCacheKey = this.records.getCacheKey;
  readonly invalidateUrlData = this.records.invalidate.bind(this.records);

  getUrl(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModUrlUrl> {
    // Looks the activity up by its course module id, not by its own `id`.
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  /** The icon for the type of file to which an address leads; empty for pages and whatever is not known. */
  guessIcon(url = ''): string {
    const leadsToHost = url.split('/').length <= 3;
    if (leadsToHost || url.endsWith('/') || CoreMimetypeUtils.getFileExtension(url) === 'php') return '';

    const icon = CoreMimetypeUtils.getFileIcon(url);
    // The generic icons for unknown files and for HTML say nothing useful, so they count as no
    // icon.
    return ['unknown', 'html'].map((type) => CoreMimetypeUtils.getFileIconForType(type)).includes(icon) ? '' : icon;
  }

  async invalidateContent(
    moduleId: number,
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreUtils.allPromises([
      this.invalidateUrlData(courseId, siteId),
      CoreCourse.invalidateModule(moduleId, siteId, 'url'),
    ]);
  }

  async logView(id: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_url_view_url', { urlid: id }, COMPONENT, id, siteId);
  }
}

export const AddonModUrl = makeSingletonProxy(AddonModUrlProvider);
