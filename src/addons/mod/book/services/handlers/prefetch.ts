/*
 * Downloads a book for use offline, mostly through the general handler for resources. This class
 * adds the book's own record, which it gets from AddonModBook both when downloading and when
 * collecting the files of the intro. Whether the handler is enabled and what gets invalidated is
 * decided by that service too.
 */
import { Injectable } from '@angular/core';
import { CoreCourseResourcePrefetchHandlerBase } from '@/core/features/course/classes/resource-prefetch-handler';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_BOOK_PREFETCH } from '../../constants';
import { AddonModBook } from '../book';

/** Makes books available offline. */
@Injectable({ providedIn: 'root' })
export class AddonModBookPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  constructor() {
    super();
    // Has to follow super(), whose field initialisers would otherwise overwrite these values.
    Object.assign(this, ADDON_MOD_BOOK_PREFETCH);
  }

  override isEnabled(): Promise<boolean> {
    return AddonModBook.isPluginEnabled();
  }

  override async downloadOrPrefetch(module: CoreCourseModuleData, courseId: number, prefetch?: boolean): Promise<void> {
    // Both run at once. Failing to get the book is ignored, so only the general download can make
    // this reject.
    await Promise.all([
      super.downloadOrPrefetch(module, courseId, prefetch),
      CoreUtils.ignoreErrors(AddonModBook.getBook(courseId, module.id)),
    ]);
  }

  override async getIntroFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    return this.getIntroFilesFromInstance(
      module,
      await CoreUtils.ignoreErrors(AddonModBook.getBook(courseId, module.id)),
    );
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModBook.invalidateContent(moduleId, courseId);
  }
}

export const AddonModBookPrefetchHandler = makeSingletonProxy(AddonModBookPrefetchHandlerService);
