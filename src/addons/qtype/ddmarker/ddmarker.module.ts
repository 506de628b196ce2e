/*
 * Adds the marker handler to the question types as one of several providers, beside those of other
 * modules.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeDdMarkerHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeDdMarkerHandler, multi: true }] })
export class AddonQtypeDdMarkerModule {}
