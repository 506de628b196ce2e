/*
 * Adds the handler for 'interactivecountback' to the list of behaviours, as an entry separate from
 * that for 'interactive'.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourInteractiveCountbackHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourInteractiveCountbackHandler, multi: true }],
})
export class AddonQbehaviourInteractiveCountbackModule {}
