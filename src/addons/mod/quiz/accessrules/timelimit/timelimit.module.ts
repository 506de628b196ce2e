/*
 * Provides the handler for the time limit under the shared token, as one entry of a list.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessTimeLimitHandler } from './handler';

@NgModule({
  providers: [{ provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessTimeLimitHandler, multi: true }],
})
export class AddonModQuizAccessTimeLimitModule {}
