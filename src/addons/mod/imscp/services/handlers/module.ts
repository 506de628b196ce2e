/*
 * Describes content packages to the course: their name, page, features and main component. The
 * shared base class supplies the rest, and the handler is enabled when files can be downloaded.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import { canDownloadFiles, RESOURCE_FEATURES } from '@/core/features/course/classes/resource-features';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_IMSCP_PAGE_NAME } from '../../constants';

/** Shows content packages among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModImscpModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  /**
   * Lets other code read the page name from the class, without an instance; it is the same
   * constant as pageName.
   */
  static readonly PAGE_NAME = ADDON_MOD_IMSCP_PAGE_NAME;

  name = 'AddonModImscp';
  modName = 'imscp';
  override pageName = ADDON_MOD_IMSCP_PAGE_NAME;
  supportedFeatures = RESOURCE_FEATURES;

  override isEnabled(): Promise<boolean> {
    return canDownloadFiles();
  }

  async getMainComponent(): Promise<Type<unknown>> {
    // Imported on demand, so the components are loaded when one is first asked for.
    return (await import('../../components/components.module')).AddonModImscpIndexComponent;
  }
}

export const AddonModImscpModuleHandler = makeSingletonProxy(AddonModImscpModuleHandlerService);
