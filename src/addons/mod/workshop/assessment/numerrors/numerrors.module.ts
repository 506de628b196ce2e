/*
 * Registers the numerrors handler under the shared strategies token; `multi` adds it to the list
 * there instead of replacing other handlers.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_WORKSHOP_STRATEGIES } from '../../classes/strategy-handler';
import { AddonModWorkshopAssessmentStrategyNumErrorsHandler } from './handler';

@NgModule({
  providers: [
    {
      provide: ADDON_MOD_WORKSHOP_STRATEGIES,
      useValue: AddonModWorkshopAssessmentStrategyNumErrorsHandler,
      multi: true,
    },
  ],
})
export class AddonModWorkshopAssessmentStrategyNumErrorsModule {}
