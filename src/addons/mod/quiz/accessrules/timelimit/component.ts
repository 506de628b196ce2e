/*
 * Shows the time limit of the quiz as readable text before an attempt starts, and adds no field to
 * the shared form.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreTime } from '@/core/singletons/time';
import { AddonModQuizAccessRuleComponent } from '../component';

/** Tells how much time there will be. */
@Component({
  selector: 'addon-mod-quiz-access-time-limit',
  template: `
    <ion-item class="ion-text-wrap" lines="none">
      <ion-label>
        <p class="item-heading">{{ 'addon.mod_quiz.confirmstartheader' | translate }}</p>
        <p>{{ 'addon.mod_quiz.confirmstart' | translate: { $a: readableTimeLimit } }}</p>
      </ion-label>
    </ion-item>
  `,
  standalone: false,
})
export class AddonModQuizAccessTimeLimitComponent extends AddonModQuizAccessRuleComponent implements OnInit {
  readableTimeLimit = '';

  ngOnInit(): void {
    // Without a quiz, or with a limit of 0, the text stays empty and the template shows the
    // sentence without a duration.
    if (this.quiz?.timelimit) this.readableTimeLimit = CoreTime.formatTime(this.quiz.timelimit);
  }
}
