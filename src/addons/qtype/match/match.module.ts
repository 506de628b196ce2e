/*
 * Adds the handler for `qtype_match` to those under `CORE_QUESTION_TYPES`, without replacing the
 * others.
 */
import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES } from '@/core/features/question/classes/question-handler';
import { AddonQtypeMatchHandler } from './handler';

@NgModule({ providers: [{ provide: CORE_QUESTION_TYPES, useValue: AddonQtypeMatchHandler, multi: true }] })
export class AddonQtypeMatchModule {}
