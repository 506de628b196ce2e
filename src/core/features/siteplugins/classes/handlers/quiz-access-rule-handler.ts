import type { Type } from '@angular/core';
import type { AddonModQuizAccessRuleHandler } from '@/addons/mod/quiz/services/access-rules-delegate';

/**
 * An access rule of quizzes that a plugin brings. With a template, it asks the user for something before an attempt.
 */
export class CoreSitePluginsQuizAccessRuleHandler implements AddonModQuizAccessRuleHandler {
  constructor(
    readonly name: string,
    readonly ruleName: string,
    private readonly hasTemplate: boolean,
  ) {}

  async isEnabled(): Promise<boolean> {
    return true;
  }

  isPreflightCheckRequired(): boolean {
    return this.hasTemplate;
  }

  async getPreflightComponent(): Promise<Type<unknown> | undefined> {
    return this.hasTemplate
      ? (await import('../../components/components.module')).CoreSitePluginsQuizAccessRuleComponent
      : undefined;
  }

  // For the plugin's script to replace.

  getFixedPreflightData(): void {}

  notifyPreflightCheckPassed(): void {}

  notifyPreflightCheckFailed(): void {}

  shouldShowTimeLeft(): boolean {
    return false;
  }
}
