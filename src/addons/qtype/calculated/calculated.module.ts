/*
 * Adds the handler for calculated questions to the list of question types, not to that of
 * behaviours.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeCalculatedHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeCalculatedHandler, multi: true }] })
export class AddonQtypeCalculatedModule {}
