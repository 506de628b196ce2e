import { inject, Injectable, Injector, type Type } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { createHandlers } from '@/core/classes/module-handlers';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModQuizAccessRulesModule } from '../accessrules/accessrules.module';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../accessrules/base-handler';
import type { AddonModQuizAttemptWSData, AddonModQuizPreflightData, AddonModQuizQuizWSData } from '../types';

type MaybePromise<T> = T | Promise<T>;

/** Knows what a rule of the site, such as a password, means for the app. */
export interface AddonModQuizAccessRuleHandler extends CoreDelegateHandler {
  /** As the site calls the rule, such as "quizaccess_password". */
  ruleName: string;

  /**
   * Whether the user has to be asked for something before an attempt.
   *
   * @param attempt Absent for a new attempt.
   * @param prefetch Whether the quiz is being downloaded.
   */
  isPreflightCheckRequired(
    quiz: AddonModQuizQuizWSData,
    attempt?: AddonModQuizAttemptWSData,
    prefetch?: boolean,
    siteId?: string,
  ): MaybePromise<boolean>;
  /** Adds what the rule wants to know and the user need not be asked for. */
  getFixedPreflightData?(
    quiz: AddonModQuizQuizWSData,
    preflightData: AddonModQuizPreflightData,
    attempt?: AddonModQuizAttemptWSData,
    prefetch?: boolean,
    siteId?: string,
  ): MaybePromise<void>;
  /** What asks the user; see `AddonModQuizAccessRuleComponent`. */
  getPreflightComponent?(): MaybePromise<Type<unknown> | undefined>;
  /** Called when the site has taken the data. */
  notifyPreflightCheckPassed?(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData | undefined,
    preflightData: AddonModQuizPreflightData,
    prefetch?: boolean,
    siteId?: string,
  ): MaybePromise<void>;
  /** Called when the site has refused the data. */
  notifyPreflightCheckFailed?(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData | undefined,
    preflightData: AddonModQuizPreflightData,
    prefetch?: boolean,
    siteId?: string,
  ): MaybePromise<void>;
  /** Whether the time that is left matters. Both times are in seconds. */
  shouldShowTimeLeft?(attempt: AddonModQuizAttemptWSData, endTime: number, timeNow: number): boolean;
}

type RuleFunction<Name extends keyof AddonModQuizAccessRuleHandler> = Parameters<
  Extract<AddonModQuizAccessRuleHandler[Name], (...args: never) => unknown>
>;

/** Answers for the access rules of a quiz. A rule that fails doesn't hold up the others. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessRuleDelegateService extends CoreDelegate<AddonModQuizAccessRuleHandler> {
  protected override featurePrefix = 'AddonModQuizAccessRulesDelegate_';
  protected override handlerNameProperty = 'ruleName';
  protected override readonly workMethods = ['getFixedPreflightData'] as const;

  constructor() {
    super('AddonModQuizAccessRulesDelegate');
    createHandlers(inject(Injector), AddonModQuizAccessRulesModule, ADDON_MOD_QUIZ_ACCESS_RULES).forEach((handler) =>
      this.registerHandler(handler),
    );
  }

  getAccessRuleHandler(rule: string): AddonModQuizAccessRuleHandler | undefined {
    return this.getHandler(rule, true);
  }

  /** Name of the enabled handler for a rule; empty when the app doesn't know it. */
  getHandlerName(rule: string): string {
    return this.getHandler(rule, true)?.name ?? '';
  }

  isAccessRuleSupported(rule: string): boolean {
    return this.hasHandler(rule, true);
  }

  async isPreflightCheckRequired(
    rules: string[] | undefined,
    ...params: RuleFunction<'isPreflightCheckRequired'>
  ): Promise<boolean> {
    const answers = await this.forAll(rules, (rule) => this.isPreflightCheckRequiredForRule(rule, ...params));
    return answers.some((isRequired) => isRequired);
  }

  async isPreflightCheckRequiredForRule(
    rule: string,
    ...params: RuleFunction<'isPreflightCheckRequired'>
  ): Promise<boolean> {
    await this.whenHandlersUpdated();
    return !!(await this.executeFunctionOnEnabled<MaybePromise<boolean>>(rule, 'isPreflightCheckRequired', params));
  }

  async getFixedPreflightData(
    rules: string[] | undefined,
    ...params: RuleFunction<'getFixedPreflightData'>
  ): Promise<void> {
    await this.forAll(rules, async (rule) => this.executeFunctionOnEnabled(rule, 'getFixedPreflightData', params));
  }

  async getPreflightComponent(rule: string): Promise<Type<unknown> | undefined> {
    return this.executeFunctionOnEnabled<MaybePromise<Type<unknown> | undefined>>(rule, 'getPreflightComponent');
  }

  async notifyPreflightCheckPassed(
    rules: string[] | undefined,
    ...params: RuleFunction<'notifyPreflightCheckPassed'>
  ): Promise<void> {
    await this.forAll(rules, async (rule) => this.executeFunctionOnEnabled(rule, 'notifyPreflightCheckPassed', params));
  }

  async notifyPreflightCheckFailed(
    rules: string[] | undefined,
    ...params: RuleFunction<'notifyPreflightCheckFailed'>
  ): Promise<void> {
    await this.forAll(rules, async (rule) => this.executeFunctionOnEnabled(rule, 'notifyPreflightCheckFailed', params));
  }

  shouldShowTimeLeft(rules: string[] | undefined, ...params: RuleFunction<'shouldShowTimeLeft'>): boolean {
    return !!rules?.some((rule) => this.executeFunctionOnEnabled<boolean>(rule, 'shouldShowTimeLeft', params));
  }

  private async forAll<T>(rules: string[] = [], ask: (rule: string) => Promise<T>): Promise<T[]> {
    await this.whenHandlersUpdated();
    const results = await Promise.allSettled(rules.map(ask));
    return results.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []));
  }
}

export const AddonModQuizAccessRuleDelegate = makeSingletonProxy(AddonModQuizAccessRuleDelegateService);
