/*
 * Handles workshop forms in which each aspect gets only a comment. It tells the base class which
 * members an answer has and which one is required, and reads saved answers into that shape.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModWorkshopAssessmentStrategyHandlerBase } from '../../classes/strategy-handler';
import type { AddonModWorkshopDimension, AddonModWorkshopSelectedValue } from '../../types';

/** A comment on each aspect, and no grade. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopAssessmentStrategyCommentsHandlerService extends AddonModWorkshopAssessmentStrategyHandlerBase {
  name = 'AddonModWorkshopAssessmentStrategyComments';
  strategyName = 'comments';
  protected readonly members = ['peercomment'] as const;
  protected readonly required = { member: 'peercomment', message: 'core.err_required' } as const;

  async getComponent(): Promise<Type<unknown>> {
    // Imported inside the method, so the forms are loaded when one is first needed.
    return (await import('../components.module')).AddonModWorkshopAssessmentStrategyCommentsComponent;
  }

  protected readValue(
    _dimension: AddonModWorkshopDimension,
    { peercomment }: AddonModWorkshopDimension,
  ): AddonModWorkshopSelectedValue {
    // A missing comment becomes an empty string, so the member is set even for an aspect without
    // an answer.
    return { peercomment: peercomment || '' };
  }
}

export const AddonModWorkshopAssessmentStrategyCommentsHandler = makeSingletonProxy(
  AddonModWorkshopAssessmentStrategyCommentsHandlerService,
);
