/*
 * Handles workshop forms in which each statement is answered with yes or no and may get a comment.
 * Saved grades are reduced to the two constants, so the form has to compare with just these
 * values.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModWorkshopAssessmentStrategyHandlerBase, toNumber } from '../../classes/strategy-handler';
import type { AddonModWorkshopDimension, AddonModWorkshopSelectedValue } from '../../types';

/** The two answers that there are to each statement. They go to the site as they are. */
export const NO = -1;
export const YES = 1;

/** Yes or no to each statement. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopAssessmentStrategyNumErrorsHandlerService extends AddonModWorkshopAssessmentStrategyHandlerBase {
  name = 'AddonModWorkshopAssessmentStrategyNumErrors';
  strategyName = 'numerrors';
  protected readonly members = ['grade', 'peercomment'] as const;
  protected readonly required = {
    member: 'grade',
    message: 'addon.mod_workshop_assessment_numerrors.mustchooseanswer',
  } as const;

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../components.module')).AddonModWorkshopAssessmentStrategyNumErrorsComponent;
  }

  protected readValue(
    _dimension: AddonModWorkshopDimension,
    saved: AddonModWorkshopDimension,
  ): AddonModWorkshopSelectedValue {
    const grade = toNumber(saved.grade);
    // Undefined is kept apart, so that a statement without an answer does not count as a no and
    // `required` can still ask for one. Otherwise the sign decides: 1 gives `YES`, while 0 and -1
    // give `NO`.
    return { grade: grade === undefined ? undefined : grade > 0 ? YES : NO, peercomment: saved.peercomment || '' };
  }
}

export const AddonModWorkshopAssessmentStrategyNumErrorsHandler = makeSingletonProxy(
  AddonModWorkshopAssessmentStrategyNumErrorsHandlerService,
);
