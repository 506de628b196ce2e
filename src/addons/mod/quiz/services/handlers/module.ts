/*
 * Describes the quiz activity to the course pages: its names, its page, the features it supports
 * and the component that shows it. Nearly all of it is fixed data, and only the component is
 * fetched on request.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreConstants, ModPurpose } from '@/core/constants';
import { GRADED_FEATURES } from '@/core/features/course/classes/graded-features';
import { CoreModuleHandlerBase } from '@/core/features/course/classes/module-base-handler';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_QUIZ_PAGE_NAME } from '../../constants';

/** Shows quizzes among the activities of a course. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizModuleHandlerService extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  static readonly PAGE_NAME = ADDON_MOD_QUIZ_PAGE_NAME;

  name = 'AddonModQuiz';
  modName = 'quiz';
  override pageName = ADDON_MOD_QUIZ_PAGE_NAME;
  /**
   * Order matters: the entries after the spread win over shared ones with the same key.
   */
  supportedFeatures = {
    ...GRADED_FEATURES,
    [CoreConstants.FEATURE_CONTROLS_GRADE_VISIBILITY]: true,
    [CoreConstants.FEATURE_USES_QUESTIONS]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: ModPurpose.MOD_PURPOSE_ASSESSMENT,
  };

  /**
   * The import runs when the component is asked for, so this service doesn't pull in the quiz
   * components at startup.
   */
  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).AddonModQuizIndexComponent;
  }
}

export const AddonModQuizModuleHandler = makeSingletonProxy(AddonModQuizModuleHandlerService);
