/*
 * Adds the handler for `qtype_gapselect` to the question types that share the
 * `CORE_QUESTION_TYPES` token.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeGapSelectHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeGapSelectHandler, multi: true }] })
export class AddonQtypeGapSelectModule {}
