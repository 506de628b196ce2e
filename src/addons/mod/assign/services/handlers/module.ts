/*
 * Describes the assignment module to the course: its names, its page, the features it supports and
 * the component that shows it.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { GRADED_FEATURES } from '@/core/features/course/classes/graded-features';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_ASSIGN_PAGE_NAME } from '../../constants';

/** Shows assignments among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_ASSIGN_PAGE_NAME;

  /**
   * The link handlers pass this name and `modName` to their base classes, so a change here has to
   * be made there too.
   */
  name = 'AddonModAssign';
  modName = 'assign';
  override pageName = ADDON_MOD_ASSIGN_PAGE_NAME;
  /**
   * The shared features of graded modules come first, so an entry below wins if both have the same
   * key.
   */
  supportedFeatures = {
    ...GRADED_FEATURES,
    [CoreConstants.FEATURE_ADVANCED_GRADING]: true,
    [CoreConstants.FEATURE_PLAGIARISM]: true,
    [CoreConstants.FEATURE_COMMENT]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_ASSESSMENT,
  };

  async getMainComponent(): Promise<Type<unknown>> {
    // The import runs when the component is asked for, so registering this handler doesn't load
    // the components.
    return (await import('../../components/components.module')).AddonModAssignIndexComponent;
  }
}

export const AddonModAssignModuleHandler = makeSingletonProxy(AddonModAssignModuleHandlerService);
