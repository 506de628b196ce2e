/*
 * Puts the handler for the network rule into the list that the shared token collects from several
 * modules.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessIpAddressHandler } from './handler';

@NgModule({
  providers: [{ provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessIpAddressHandler, multi: true }],
})
export class AddonModQuizAccessIpAddressModule {}
