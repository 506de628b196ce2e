/*
 * Puts the comments handler on the list of workshop strategies, where `multi` keeps the entries of
 * other modules beside it.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_WORKSHOP_STRATEGIES } from '../../classes/strategy-handler';
import { AddonModWorkshopAssessmentStrategyCommentsHandler } from './handler';

@NgModule({
  providers: [
    {
      provide: ADDON_MOD_WORKSHOP_STRATEGIES,
      useValue: AddonModWorkshopAssessmentStrategyCommentsHandler,
      multi: true,
    },
  ],
})
export class AddonModWorkshopAssessmentStrategyCommentsModule {}
