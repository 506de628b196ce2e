/*
 * Describes surveys to the course: the names, the page and the supported features are plain
 * values, and the component is loaded on request.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import { OPINION_FEATURES } from '@/core/features/course/classes/opinion-features';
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
  supportedFeatures = OPINION_FEATURES;

  /**
   * The import is dynamic, so the component's code isn't loaded along with this handler. It goes
   * through the module, which declares the component and brings the elements of its template.
   */
  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModSurveyIndexComponent;
  }
}

export const AddonModSurveyModuleHandler = makeSingletonProxy(AddonModSurveyModuleHandlerService);
