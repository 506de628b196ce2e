/*
 * Adds the handler to the list under CORE_QUESTION_TYPES; multi makes Angular collect the entries
 * instead of keeping one.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeMultiAnswerHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeMultiAnswerHandler, multi: true }] })
export class AddonQtypeMultiAnswerModule {}
