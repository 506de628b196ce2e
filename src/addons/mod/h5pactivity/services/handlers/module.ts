/*
 * Describes H5P activities to the course: the names they go by, the features they support and the
 * component that shows them. Whether they are available depends on the current site, which must
 * offer the web service that lists the activities of courses. The component is imported only when
 * somebody asks for it.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_H5PACTIVITY_PAGE_NAME } from '../../constants';

/** Shows H5P activities among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivityModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_H5PACTIVITY_PAGE_NAME;

  name = 'AddonModH5PActivity';
  modName = 'h5pactivity';
  override pageName = ADDON_MOD_H5PACTIVITY_PAGE_NAME;
  supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: true,
    [CoreConstants.FEATURE_GROUPINGS]: true,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_MODEDIT_DEFAULT_COMPLETION]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: true,
    [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
    [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_CONTENT,
  };

  override async isEnabled(): Promise<boolean> {
    // Without a current site the optional call gives undefined, which the double negation turns
    // into false.
    return !!CoreSites.getCurrentSite()?.wsAvailable('mod_h5pactivity_get_h5pactivities_by_courses');
  }

  async getMainComponent(): Promise<Type<unknown>> {
    // The import waits until an activity has to be shown, so registering the handler doesn't load
    // the components.
    return (await import('../../components/components.module')).AddonModH5PActivityIndexComponent;
  }
}

export const AddonModH5PActivityModuleHandler = makeSingletonProxy(AddonModH5PActivityModuleHandlerService);
