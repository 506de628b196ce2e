/*
 * Adds the handler for 'manualgraded' to the list of behaviours, although it borrows its logic
 * from deferred feedback.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourManualGradedHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourManualGradedHandler, multi: true }],
})
export class AddonQbehaviourManualGradedModule {}
