/*
 * Handles the rubric strategy, where the choice for a criterion is the id of one of its levels.
 * The base class does the reading, comparing and checking; this class tells it which member
 * matters and turns ids into numbers.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModWorkshopAssessmentStrategyHandlerBase, toNumber } from '../../classes/strategy-handler';
import type {
  AddonModWorkshopDimension,
  AddonModWorkshopDimensionLevel,
  AddonModWorkshopSelectedValue,
} from '../../types';

/** One of several levels for each criterion. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopAssessmentStrategyRubricHandlerService extends AddonModWorkshopAssessmentStrategyHandlerBase {
  name = 'AddonModWorkshopAssessmentStrategyRubric';
  strategyName = 'rubric';
  protected readonly members = ['chosenlevelid'] as const;
  protected readonly required = {
    member: 'chosenlevelid',
    message: 'addon.mod_workshop_assessment_rubric.mustchooseone',
  } as const;

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../components.module')).AddonModWorkshopAssessmentStrategyRubricComponent;
  }

  protected readValue(
    dimension: AddonModWorkshopDimension,
    { chosenlevelid }: AddonModWorkshopDimension,
  ): AddonModWorkshopSelectedValue {
    // Ids of levels and the saved choice are both converted, so that '12' and '12' meet as 12
    // under strict comparison. A criterion without levels gets an empty list, and without a choice
    // the result is undefined, which the base reports as missing.
    const levels: AddonModWorkshopDimensionLevel[] = [];
    dimension.fields?.forEach((level) => levels.push({ ...level, levelid: toNumber(level.levelid) }));
    dimension.fields = levels;
    return { chosenlevelid: toNumber(chosenlevelid) };
  }
}

export const AddonModWorkshopAssessmentStrategyRubricHandler = makeSingletonProxy(
  AddonModWorkshopAssessmentStrategyRubricHandlerService,
);
