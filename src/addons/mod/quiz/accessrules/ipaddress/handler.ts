/*
 * Names the rule for the app and for the site, and changes none of the inherited answers. No
 * address is looked at here, and no preflight check is asked for.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/** Attempts are made from some networks only. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessIpAddressHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessIpAddress';
  ruleName = 'quizaccess_ipaddress';
}

export const AddonModQuizAccessIpAddressHandler = makeSingletonProxy(AddonModQuizAccessIpAddressHandlerService);
