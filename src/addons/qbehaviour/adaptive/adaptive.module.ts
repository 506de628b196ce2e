/*
 * Adds the adaptive handler to the list under the behaviours token; `multi` lets further modules
 * add theirs.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourAdaptiveHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_BEHAVIOURS, useValue: AddonQbehaviourAdaptiveHandler, multi: true }] })
export class AddonQbehaviourAdaptiveModule {}
