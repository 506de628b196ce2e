/*
 * Adds the handler for quiz passwords to the entries that the shared token collects from the rule
 * modules.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessPasswordHandler } from './handler';

@NgModule({
  providers: [{ provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessPasswordHandler, multi: true }],
})
export class AddonModQuizAccessPasswordModule {}
