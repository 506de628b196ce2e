/*
 * Adds the essay handler to the values under `CORE_QUESTION_TYPES`; `multi` keeps the other
 * handlers registered there.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeEssayHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeEssayHandler, multi: true }] })
export class AddonQtypeEssayModule {}
