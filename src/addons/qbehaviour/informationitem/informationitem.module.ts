/*
 * Adds the handler for 'informationitem' to the list of behaviours; its component is not pulled in
 * by this.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourInformationItemHandler } from './handler';

@NgModule({
  providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourInformationItemHandler, multi: true }],
})
export class AddonQbehaviourInformationItemModule {}
