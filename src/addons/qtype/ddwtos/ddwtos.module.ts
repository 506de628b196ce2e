/*
 * Adds the handler for gap texts to the question types, beside others, as the provider is multi.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeDdwtosHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeDdwtosHandler, multi: true }] })
export class AddonQtypeDdwtosModule {}
