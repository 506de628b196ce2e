/*
 * Registers the handler for the window rule under the shared token, beside entries from the other
 * modules.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessSecureWindowHandler } from './handler';

@NgModule({
  providers: [{ provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessSecureWindowHandler, multi: true }],
})
export class AddonModQuizAccessSecureWindowModule {}
