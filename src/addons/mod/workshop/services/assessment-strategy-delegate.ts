import { inject, Injectable, Injector, type Type } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { createHandlers } from '@/core/classes/module-handlers';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModWorkshopAssessmentStrategyModule } from '../assessment/assessment.module';
import { ADDON_MOD_WORKSHOP_STRATEGIES } from '../classes/strategy-handler';
import type {
  AddonModWorkshopAssessmentData,
  AddonModWorkshopAssessmentForm,
  AddonModWorkshopSelectedValue,
} from '../types';

type MaybePromise<T> = T | Promise<T>;

/** Knows one way of grading the work of others. */
export interface AddonWorkshopAssessmentStrategyHandler extends CoreDelegateHandler {
  /** As the site calls it in the workshop's `strategy`, such as "rubric". */
  strategyName: string;

  /**
   * What shows the criteria, and lets the user fill them in. See `AddonModWorkshopAssessmentStrategyBaseComponent` for
   * its inputs.
   */
  getComponent?(): MaybePromise<Type<unknown> | undefined>;
  /** What is saved for each criterion. It may add to the form what its component needs. */
  getOriginalValues?(
    form: AddonModWorkshopAssessmentForm,
    workshopId: number,
  ): MaybePromise<AddonModWorkshopSelectedValue[]>;
  hasDataChanged?(
    originalValues: AddonModWorkshopSelectedValue[],
    currentValues: AddonModWorkshopSelectedValue[],
  ): boolean;
  /** The values as the site takes them. Rejects with `AddonModWorkshopFieldErrors` when something is missing. */
  prepareAssessmentData?(
    currentValues: AddonModWorkshopSelectedValue[],
    form: AddonModWorkshopAssessmentForm,
  ): MaybePromise<AddonModWorkshopAssessmentData>;
}

/** Answers for the ways of grading. Before the questions without a promise, await `whenHandlersUpdated()`. */
@Injectable({ providedIn: 'root' })
export class AddonWorkshopAssessmentStrategyDelegateService extends CoreDelegate<AddonWorkshopAssessmentStrategyHandler> {
  protected override featurePrefix = 'AddonWorkshopAssessmentStrategyDelegate_';
  protected override handlerNameProperty = 'strategyName';

  constructor() {
    super('AddonWorkshopAssessmentStrategyDelegate');
    createHandlers(inject(Injector), AddonModWorkshopAssessmentStrategyModule, ADDON_MOD_WORKSHOP_STRATEGIES).forEach(
      (handler) => this.registerHandler(handler),
    );
  }

  isPluginSupported(strategy: string): boolean {
    return this.hasHandler(strategy, true);
  }

  /** The name under which the handler of a way of grading was registered. */
  getHandlerName(strategy: string): string {
    return this.getHandler(strategy, true)?.name ?? '';
  }

  async getComponentForPlugin(strategy: string): Promise<Type<unknown> | undefined> {
    await this.whenHandlersUpdated();
    return this.executeFunctionOnEnabled<MaybePromise<Type<unknown> | undefined>>(strategy, 'getComponent');
  }

  async getOriginalValues(
    strategy: string,
    form: AddonModWorkshopAssessmentForm,
    workshopId: number,
  ): Promise<AddonModWorkshopSelectedValue[]> {
    await this.whenHandlersUpdated();
    return (
      (await this.executeFunctionOnEnabled<MaybePromise<AddonModWorkshopSelectedValue[]>>(
        strategy,
        'getOriginalValues',
        [form, workshopId],
      )) ?? []
    );
  }

  hasDataChanged(
    strategy: string,
    originalValues: AddonModWorkshopSelectedValue[],
    currentValues: AddonModWorkshopSelectedValue[],
  ): boolean {
    return !!this.executeFunctionOnEnabled<boolean>(strategy, 'hasDataChanged', [originalValues, currentValues]);
  }

  async prepareAssessmentData(
    strategy: string,
    currentValues: AddonModWorkshopSelectedValue[],
    form: AddonModWorkshopAssessmentForm,
  ): Promise<AddonModWorkshopAssessmentData | undefined> {
    await this.whenHandlersUpdated();
    return this.executeFunctionOnEnabled<MaybePromise<AddonModWorkshopAssessmentData>>(
      strategy,
      'prepareAssessmentData',
      [currentValues, form],
    );
  }
}

export const AddonWorkshopAssessmentStrategyDelegate = makeSingletonProxy(
  AddonWorkshopAssessmentStrategyDelegateService,
);
