/*
 * Adds the handler for 'immediatecbm' to the list of behaviours, beside the deferred one that it
 * relies on.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourImmediateCBMHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourImmediateCBMHandler, multi: true }],
})
export class AddonQbehaviourImmediateCBMModule {}
