/*
 * Collects the files that a label's text shows, so that they can be downloaded. They come from the
 * label's record through getIntroFiles, while loadContents leaves the module with an empty list of
 * its own files. Invalidation is passed on to the label service.
 */
import { Injectable } from '@angular/core';
import { CoreCourseResourcePrefetchHandlerBase } from '@/core/features/course/classes/resource-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LABEL_PREFETCH } from '../../constants';
import { AddonModLabel } from '../label';

/** Makes available offline what labels show. */
@Injectable({ providedIn: 'root' })
export class AddonModLabelPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  constructor() {
    super();
    // Has to follow super(), so that these settings replace the fields set by the base class.
    Object.assign(this, ADDON_MOD_LABEL_PREFETCH);
  }

  override async getIntroFiles(
    module: CoreCourseModuleData,
    courseId: number,
    ignoreCache?: boolean,
  ): Promise<CoreWSFile[]> {
    // Ignoring the cache forces a request to the site; undefined leaves the choice of strategy to
    // the label service.
    const readingStrategy = ignoreCache ? CoreSitesReadingStrategy.ONLY_NETWORK : undefined;
    // An error while reading the label is passed on to the caller, unlike for content packages,
    // where it is dropped.
    return this.getIntroFilesFromInstance(
      module,
      await AddonModLabel.getLabel(courseId, module.id, { readingStrategy }),
    );
  }

  /** Labels have no files but those in their text. */
  override async loadContents(module: CoreCourseModuleData): Promise<void> {
    module.contents = [];
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModLabel.invalidateContent(moduleId, courseId);
  }

  /**
   * The course defaults to the one in the module, so callers need to give it just when they want
   * another.
   */
  override async invalidateModule(module: CoreCourseModuleData, courseId: number = module.course): Promise<void> {
    await CoreUtils.allPromises([AddonModLabel.invalidateLabelData(courseId), CoreCourse.invalidateModule(module.id)]);
  }
}

export const AddonModLabelPrefetchHandler = makeSingletonProxy(AddonModLabelPrefetchHandlerService);
