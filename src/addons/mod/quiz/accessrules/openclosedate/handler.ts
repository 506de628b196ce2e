import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_QUIZ_SHOW_TIME_BEFORE_DEADLINE } from '../../constants';
import type { AddonModQuizAttemptWSData } from '../../types';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/** The quiz opens and closes. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessOpenCloseDateHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessOpenCloseDate';
  ruleName = 'quizaccess_openclosedate';

  /**
   * Shown only shortly before the quiz closes. Teachers can go on with a preview after that, so then it is not shown.
   */
  shouldShowTimeLeft({ preview }: AddonModQuizAttemptWSData, endTime: number, timeNow: number): boolean {
    return timeNow > endTime - ADDON_MOD_QUIZ_SHOW_TIME_BEFORE_DEADLINE && !(preview && timeNow > endTime);
  }
}

export const AddonModQuizAccessOpenCloseDateHandler = makeSingletonProxy(AddonModQuizAccessOpenCloseDateHandlerService);
