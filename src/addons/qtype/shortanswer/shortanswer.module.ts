/*
 * Lists the handler for short answers under CORE_QUESTION_TYPES, as one of the several values of
 * that token.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeShortAnswerHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeShortAnswerHandler, multi: true }] })
export class AddonQtypeShortAnswerModule {}
