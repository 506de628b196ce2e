/*
 * Contributes the handler for random matching questions to CORE_QUESTION_TYPES, where multi lets
 * several handlers stand side by side.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeRandomSaMatchHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeRandomSaMatchHandler, multi: true }] })
export class AddonQtypeRandomSaMatchModule {}
