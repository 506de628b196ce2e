/*
 * Contributes the handler for offline attempts to the shared token, as one more entry and not as a
 * replacement.
 */
import { NgModule } from '@angular/core';
import { ADDON_MOD_QUIZ_ACCESS_RULES } from '../base-handler';
import { AddonModQuizAccessOfflineAttemptsHandler } from './handler';

@NgModule({
  providers: [
    { provide: ADDON_MOD_QUIZ_ACCESS_RULES, useValue: AddonModQuizAccessOfflineAttemptsHandler, multi: true },
  ],
})
export class AddonModQuizAccessOfflineAttemptsModule {}
