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

  /** Only at the end; and those who try a quiz out may do so after its end. */
  shouldShowTimeLeft({ preview }: AddonModQuizAttemptWSData, endTime: number, timeNow: number): boolean {
    return timeNow > endTime - ADDON_MOD_QUIZ_SHOW_TIME_BEFORE_DEADLINE && !(preview && timeNow > endTime);
  }
}

export const AddonModQuizAccessOpenCloseDateHandler = makeSingletonProxy(AddonModQuizAccessOpenCloseDateHandlerService);
