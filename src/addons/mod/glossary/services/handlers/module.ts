/*
 * Describes the glossary module to the course: its names, the page that opens it, the features it
 * supports and its main component. Nearly all of it is plain data; the component alone is imported
 * on demand.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { GRADED_FEATURES } from '@/core/features/course/classes/graded-features';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_GLOSSARY_PAGE_NAME } from '../../constants';

/** Shows glossaries among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_GLOSSARY_PAGE_NAME;

  name = 'AddonModGlossary';
  modName = 'glossary';
  override pageName = ADDON_MOD_GLOSSARY_PAGE_NAME;
  /**
   * The shared graded features come first, so the entries below win where both name the same key:
   * groups stay off whatever the shared set says.
   */
  supportedFeatures = {
    ...GRADED_FEATURES,
    [CoreConstants.FEATURE_GROUPS]: false,
    [CoreConstants.FEATURE_GROUPINGS]: false,
    [CoreConstants.FEATURE_RATE]: true,
    [CoreConstants.FEATURE_PLAGIARISM]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_COLLABORATION,
  };

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModGlossaryIndexComponent;
  }

  displayRefresherInSingleActivity(): boolean {
    return false;
  }
}

export const AddonModGlossaryModuleHandler = makeSingletonProxy(AddonModGlossaryModuleHandlerService);
