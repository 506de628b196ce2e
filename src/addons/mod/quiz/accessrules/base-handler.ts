import { InjectionToken } from '@angular/core';
import type { AddonModQuizAccessRuleHandler } from '../services/access-rules-delegate';

/** Modules of access rules provide their handler under this. */
export const ADDON_MOD_QUIZ_ACCESS_RULES = new InjectionToken<AddonModQuizAccessRuleHandler[]>(
  'ADDON_MOD_QUIZ_ACCESS_RULES',
);

/**
 * Base of the access rules. Without more, a rule is the site's business alone: the user need not be asked for anything,
 * and is told by the site what is in the way.
 */
export abstract class AddonModQuizAccessRuleBaseHandler implements AddonModQuizAccessRuleHandler {
  abstract name: string;
  abstract ruleName: string;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  isPreflightCheckRequired(
    ..._params: Parameters<AddonModQuizAccessRuleHandler['isPreflightCheckRequired']>
  ): boolean | Promise<boolean> {
    return false;
  }
}
