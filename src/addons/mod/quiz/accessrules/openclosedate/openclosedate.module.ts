/*
 * Contributes the handler for the opening and closing dates to the list of rules under the shared
 * token.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessOpenCloseDateHandler } from './handler';

@NgModule({
  providers: [{ provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessOpenCloseDateHandler, multi: true }],
})
export class AddonModQuizAccessOpenCloseDateModule {}
