/*
 * Adds the handler for 'adaptivenopenalty' to the shared list of behaviours, as a ready proxy and
 * not as a class.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourAdaptiveNoPenaltyHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourAdaptiveNoPenaltyHandler, multi: true }],
})
export class AddonQbehaviourAdaptiveNoPenaltyModule {}
