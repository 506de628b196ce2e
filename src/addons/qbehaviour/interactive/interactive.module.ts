/*
 * Adds the handler for 'interactive' to the list of behaviours; the variant with countback has its
 * own module.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourInteractiveHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourInteractiveHandler, multi: true }],
})
export class AddonQbehaviourInteractiveModule {}
