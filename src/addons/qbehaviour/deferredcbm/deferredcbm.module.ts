/*
 * Adds the handler for 'deferredcbm' to the list of behaviours; without `multi`, the token would
 * hold just one.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourDeferredCBMHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourDeferredCBMHandler, multi: true }],
})
export class AddonQbehaviourDeferredCBMModule {}
