/*
 * Looks up the labels of a course, by the id of their course module or by their own id, and
 * invalidates what is stored of them. Both ways in end in the same `records`, so they share one
 * web service and one prefix for cache keys.
 */
import { Injectable } from '@angular/core';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LABEL_COMPONENT } from '../constants';
import type { AddonModLabelLabel } from '../types';

const COMPONENT = ADDON_MOD_LABEL_COMPONENT;

/** What the site knows of labels. */
@Injectable({ providedIn: 'root' })
export class AddonModLabelProvider {
  static readonly COMPONENT = COMPONENT;

  private readonly records = new CoreCourseModuleRecords<AddonModLabelLabel>(
    'mod_label_get_labels_by_courses',
    'labels',
    COMPONENT,
    `${COMPONENT}:label:`,
  );

  /**
   * Field initialisers run from top to bottom, so this has to stay below `records`. `bind` is
   * needed because the method is called on the provider, which would otherwise be its `this`.
   */
  readonly getLabelByField = this.records.get.bind(this.records);
  readonly getLabelDataCacheKey = this.records.getCacheKey;
  readonly invalidateLabelData = this.records.invalidate.bind(this.records);

  getLabel(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModLabelLabel> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  getLabelById(courseId: number, labelId: number, options?: CoreCourseReadOptions): Promise<AddonModLabelLabel> {
    return this.records.get(courseId, 'id', labelId, options);
  }

  async invalidateContent(
    moduleId: number,
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    // The label data is invalidated for the whole course, the files only for the one module.
    await CoreUtils.allPromises([
      this.invalidateLabelData(courseId, siteId),
      CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, moduleId, true),
    ]);
  }
}

export const AddonModLabel = makeSingletonProxy(AddonModLabelProvider);
