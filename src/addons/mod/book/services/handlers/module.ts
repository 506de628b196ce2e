/*
 * Describes the book module to the course: its names, its page, the features it has and the
 * component that shows it.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import { canDownloadFiles, RESOURCE_FEATURES } from '@/core/features/course/classes/resource-features';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_BOOK_PAGE_NAME } from '../../constants';

/** Shows books among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModBookModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  /**
   * The same constant as pageName, for code that has no instance at hand.
   */
  static readonly PAGE_NAME = ADDON_MOD_BOOK_PAGE_NAME;

  name = 'AddonModBook';
  modName = 'book';
  override pageName = ADDON_MOD_BOOK_PAGE_NAME;
  supportedFeatures = RESOURCE_FEATURES;

  override isEnabled(): Promise<boolean> {
    return canDownloadFiles();
  }

  /**
   * The import runs when the component is asked for, so registering this handler does not load the
   * components of a book.
   */
  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModBookIndexComponent;
  }
}

export const AddonModBookModuleHandler = makeSingletonProxy(AddonModBookModuleHandlerService);
