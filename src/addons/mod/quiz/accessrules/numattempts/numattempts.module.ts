/*
 * Provides the handler for the number of attempts as one entry among several under the shared
 * token.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessNumAttemptsHandler } from './handler';

@NgModule({
  providers: [{ provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessNumAttemptsHandler, multi: true }],
})
export class AddonModQuizAccessNumAttemptsModule {}
