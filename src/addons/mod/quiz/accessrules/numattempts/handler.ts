/*
 * Supplies just the names of the rule; the inherited methods keep it enabled and free of a
 * preflight check. Nothing here counts attempts or compares them with a limit.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/** There is a number of attempts. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessNumAttemptsHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessNumAttempts';
  ruleName = 'quizaccess_numattempts';
}

export const AddonModQuizAccessNumAttemptsHandler = makeSingletonProxy(AddonModQuizAccessNumAttemptsHandlerService);
