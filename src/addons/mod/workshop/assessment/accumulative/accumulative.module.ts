/*
 * Puts the accumulative handler on the list of workshop strategies; `multi` lets it join the other
 * entries instead of replacing them.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_WORKSHOP_STRATEGIES } from '../../classes/strategy-handler';
import { AddonModWorkshopAssessmentStrategyAccumulativeHandler } from './handler';

@NgModule({
  providers: [
    {
      provide: ADDON_MOD_WORKSHOP_STRATEGIES,
      useValue: AddonModWorkshopAssessmentStrategyAccumulativeHandler,
      multi: true,
    },
  ],
})
export class AddonModWorkshopAssessmentStrategyAccumulativeModule {}
