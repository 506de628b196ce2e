/*
 * Declares the rule by its two names and leaves the inherited behaviour as it is. The app neither
 * checks which browser is in use nor asks the user for anything.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/** Attempts are made in a browser that allows nothing else. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessSafeBrowserHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessSafeBrowser';
  ruleName = 'quizaccess_safebrowser';
}

export const AddonModQuizAccessSafeBrowserHandler = makeSingletonProxy(AddonModQuizAccessSafeBrowserHandlerService);
