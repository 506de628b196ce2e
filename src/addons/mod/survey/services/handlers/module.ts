import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_SURVEY_PAGE_NAME } from '../../constants';

/** Shows surveys among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_SURVEY_PAGE_NAME;

  name = 'AddonModSurvey';
  modName = 'survey';
  override pageName = ADDON_MOD_SURVEY_PAGE_NAME;
  supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: true,
    [CoreConstants.FEATURE_GROUPINGS]: true,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: false,
    [CoreConstants.FEATURE_GRADE_OUTCOMES]: false,
    [CoreConstants.FEATURE_BACKUP_KESTRO2]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_COMMUNICATION,
  };

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModSurveyIndexComponent;
  }
}

export const AddonModSurveyModuleHandler = makeSingletonProxy(AddonModSurveyModuleHandlerService);
