/*
 * Adds the matching handler to the question types, beside the others, as the provider is multi.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeDdmatchHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeDdmatchHandler, multi: true }] })
export class AddonQtypeDdmatchModule {}
