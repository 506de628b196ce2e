/*
 * Registers the handler for the browser rule under the shared token, where several rules can stand
 * together.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessSafeBrowserHandler } from './handler';

@NgModule({
  providers: [{ provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessSafeBrowserHandler, multi: true }],
})
export class AddonModQuizAccessSafeBrowserModule {}
