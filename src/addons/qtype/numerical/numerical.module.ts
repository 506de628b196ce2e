/*
 * Contributes the handler for numerical questions to the multi-provider token CORE_QUESTION_TYPES,
 * next to those of other types.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeNumericalHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeNumericalHandler, multi: true }] })
export class AddonQtypeNumericalModule {}
