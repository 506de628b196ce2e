/*
 * Adds the handler for 'deferredfeedback' to the list of behaviours; other handlers also import
 * that same proxy directly.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourDeferredFeedbackHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourDeferredFeedbackHandler, multi: true }],
})
export class AddonQbehaviourDeferredFeedbackModule {}
