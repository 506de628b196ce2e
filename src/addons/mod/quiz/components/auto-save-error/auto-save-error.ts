import { Component } from '@angular/core';

/** Tells that answers could not be saved in the background, and what to do. */
@Component({
  selector: 'addon-mod-quiz-auto-save-error',
  template: '<p class="ion-padding" role="alert">{{ \'addon.mod_quiz.connectionerror\' | translate }}</p>',
  styles: 'p { margin: 0; white-space: pre-line; }',
  standalone: false,
})
export class AddonModQuizAutoSaveErrorComponent {}
