/*
 * Gives the rule its two names and inherits the rest: it is enabled and asks for no preflight
 * check, so the app itself does not measure the wait.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/** Users have to wait between two attempts. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessDelayBetweenAttemptsHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessDelayBetweenAttempts';
  ruleName = 'quizaccess_delaybetweenattempts';
}

export const AddonModQuizAccessDelayBetweenAttemptsHandler = makeSingletonProxy(
  AddonModQuizAccessDelayBetweenAttemptsHandlerService,
);
