import { Component, type OnInit } from '@angular/core';
import { FormControl } from '@angular/forms';
import { Translate } from '@/core/singletons';
import { AddonModQuizSync } from '../../services/quiz-sync';
import { AddonModQuizAccessRuleComponent } from '../component';

/** Tells how answers on several devices can get lost. To go on is to agree. */
@Component({
  selector: 'addon-mod-quiz-access-offline-attempts',
  template: `
    <ion-item class="ion-text-wrap" lines="none">
      <ion-label>
        <p class="item-heading">{{ 'core.settings.synchronization' | translate }}</p>
        <p>{{ warning }}</p>
      </ion-label>
    </ion-item>
  `,
  standalone: false,
})
export class AddonModQuizAccessOfflineAttemptsComponent extends AddonModQuizAccessRuleComponent implements OnInit {
  warning = '';

  async ngOnInit(): Promise<void> {
    this.form?.addControl('confirmdatasaved', new FormControl(1));
    if (!this.quiz) return;
    const syncTime = await AddonModQuizSync.getSyncTime(this.quiz.id);
    // a new attempt can't be older than anything, even if the quiz was synchronised before
    this.warning =
      this.attempt && syncTime
        ? Translate.instant('addon.mod_quiz.confirmcontinueoffline', {
            $a: AddonModQuizSync.getReadableTimeFromTimestamp(syncTime),
          })
        : Translate.instant('addon.mod_quiz.confirmstartoffline');
  }
}
