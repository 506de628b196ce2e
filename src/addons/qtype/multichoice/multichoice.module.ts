/*
 * Puts the handler for choice questions into the list that Angular collects under
 * CORE_QUESTION_TYPES.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeMultichoiceHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeMultichoiceHandler, multi: true }] })
export class AddonQtypeMultichoiceModule {}
