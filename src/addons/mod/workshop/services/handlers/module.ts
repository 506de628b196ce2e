/*
 * Describes workshops to the course: their names, their page, the features they support and the
 * component that shows one. All but the component are plain fields that can be read at once.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_WORKSHOP_PAGE_NAME } from '../../constants';

/** Shows workshops among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  name = 'AddonModWorkshop';
  modName = 'workshop';
  override pageName = ADDON_MOD_WORKSHOP_PAGE_NAME;
  /**
   * Most entries are flags, but the purpose holds a value of `ModPurpose`, so not everything here
   * can be read as a boolean.
   */
  supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: true,
    [CoreConstants.FEATURE_GROUPINGS]: true,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: true,
    [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_PLAGIARISM]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_ASSESSMENT,
  };

  /**
   * Imported on demand, so that registering this handler doesn't load the components; a static
   * import at the top would.
   */
  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModWorkshopIndexComponent;
  }
}

export const AddonModWorkshopModuleHandler = makeSingletonProxy(AddonModWorkshopModuleHandlerService);
