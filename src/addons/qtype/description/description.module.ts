/*
 * Adds the handler for plain texts to the question types, beside the others, as the provider is
 * multi.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeDescriptionHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeDescriptionHandler, multi: true }] })
export class AddonQtypeDescriptionModule {}
