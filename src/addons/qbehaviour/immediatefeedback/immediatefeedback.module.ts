/*
 * Adds the handler for 'immediatefeedback' to the list of behaviours, under the token that all
 * these modules share.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourImmediateFeedbackHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourImmediateFeedbackHandler, multi: true }],
})
export class AddonQbehaviourImmediateFeedbackModule {}
