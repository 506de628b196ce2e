/*
 * Makes the rule known by its two names, with the inherited behaviour unchanged. No window is
 * opened or checked here, and the user is not asked for a confirmation.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/** Attempts are made in a window that hides everything else. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessSecureWindowHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessSecureWindow';
  ruleName = 'quizaccess_securewindow';
}

export const AddonModQuizAccessSecureWindowHandler = makeSingletonProxy(AddonModQuizAccessSecureWindowHandlerService);
