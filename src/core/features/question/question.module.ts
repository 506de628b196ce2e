/*
 * Registers the question schema under the multi token for site schemas, beside those of other
 * providers.
 */
import { NgModule } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { QUESTION_SCHEMA } from './services/database';

@NgModule({ providers: [{ provide: CORE_SITE_SCHEMAS, useValue: [QUESTION_SCHEMA], multi: true }] })
export class CoreQuestionModule {}
