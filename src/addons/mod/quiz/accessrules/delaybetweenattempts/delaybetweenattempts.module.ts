/*
 * Adds the handler for the delay rule to the list under the shared token; `multi: true` keeps
 * other entries.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessDelayBetweenAttemptsHandler } from './handler';

@NgModule({
  providers: [
    { provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessDelayBetweenAttemptsHandler, multi: true },
  ],
})
export class AddonModQuizAccessDelayBetweenAttemptsModule {}
