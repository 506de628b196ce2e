/*
 * Lists the handler for true/false questions under CORE_QUESTION_TYPES, as one of the several
 * values of that token.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeTrueFalseHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeTrueFalseHandler, multi: true }] })
export class AddonQtypeTrueFalseModule {}
