/*
 * Handles workshop forms in which each aspect gets a grade and a comment. `readValue` turns what
 * was saved into the selected value and, on the way, puts the grade options on the dimension;
 * `canChoose` and the label lookup of the form rely on these.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModWorkshopAssessmentStrategyHandlerBase, toNumber } from '../../classes/strategy-handler';
import type {
  AddonModWorkshopAssessmentForm,
  AddonModWorkshopDimension,
  AddonModWorkshopSelectedValue,
} from '../../types';

/** Stands for a scale, of which only the options matter here. */
const ANY_SCALE = -1;

/** Points, or an option of a scale, for each aspect. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopAssessmentStrategyAccumulativeHandlerService extends AddonModWorkshopAssessmentStrategyHandlerBase {
  name = 'AddonModWorkshopAssessmentStrategyAccumulative';
  strategyName = 'accumulative';
  protected readonly members = ['grade', 'peercomment'] as const;
  protected readonly required = {
    member: 'grade',
    message: 'addon.mod_workshop_assessment_accumulative.mustchoosegrade',
  } as const;

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../components.module')).AddonModWorkshopAssessmentStrategyAccumulativeComponent;
  }

  protected override canChoose({ grades }: AddonModWorkshopDimension): boolean {
    // An aspect without options offers nothing to choose.
    return !!grades;
  }

  protected async readValue(
    dimension: AddonModWorkshopDimension,
    { grade, peercomment }: AddonModWorkshopDimension,
    { dimensionsinfo }: AddonModWorkshopAssessmentForm,
  ): Promise<AddonModWorkshopSelectedValue> {
    // Ids are compared as numbers, since '3' and 3 would not be equal. Without a match, both `max`
    // and `scale` are undefined.
    const { max, scale } = dimensionsinfo.find(({ id }) => Number(id) === Number(dimension.dimensionid)) ?? {};
    const grades = await CoreGradesHelper.makeGradesMenu(scale ? ANY_SCALE : toNumber(max), undefined, '', '', scale);
    // An empty array would be truthy in `canChoose`, so `grades` is set only if there are options.
    if (grades.length) dimension.grades = grades;
    return { grade: toNumber(grade), peercomment: peercomment || '' };
  }
}

export const AddonModWorkshopAssessmentStrategyAccumulativeHandler = makeSingletonProxy(
  AddonModWorkshopAssessmentStrategyAccumulativeHandlerService,
);
