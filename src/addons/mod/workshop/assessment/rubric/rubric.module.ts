/*
 * Registers the rubric handler under the shared strategies token; `multi` lets it stand beside the
 * handlers of other modules.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_WORKSHOP_STRATEGIES } from '../../classes/strategy-handler';
import { AddonModWorkshopAssessmentStrategyRubricHandler } from './handler';

@NgModule({
  providers: [
    { provide: ADDON_MOD_WORKSHOP_STRATEGIES, useValue: AddonModWorkshopAssessmentStrategyRubricHandler, multi: true },
  ],
})
export class AddonModWorkshopAssessmentStrategyRubricModule {}
