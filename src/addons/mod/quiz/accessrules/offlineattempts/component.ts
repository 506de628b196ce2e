import { Component, type OnInit } from '@angular/core';
import { FormControl } from '@angular/forms';
import { AddonModQuizSync } from '../../services/quiz-sync';
import { AddonModQuizAccessRuleComponent } from '../component';

/** Tells how old the answers on the device are. To go on is to agree. */
@Component({
  selector: 'addon-mod-quiz-access-offline-attempts',
  template: `
    <ion-item class="ion-text-wrap" lines="none">
      <ion-label>
        <p class="item-heading">{{ 'core.settings.synchronization' | translate }}</p>
        <p>{{ 'addon.mod_quiz.confirmcontinueoffline' | translate: { $a: syncTimeReadable } }}</p>
      </ion-label>
    </ion-item>
  `,
  standalone: false,
})
export class AddonModQuizAccessOfflineAttemptsComponent extends AddonModQuizAccessRuleComponent implements OnInit {
  syncTimeReadable = '';

  async ngOnInit(): Promise<void> {
    this.form?.addControl('confirmdatasaved', new FormControl(1));
    if (this.quiz)
      this.syncTimeReadable = AddonModQuizSync.getReadableTimeFromTimestamp(
        await AddonModQuizSync.getSyncTime(this.quiz.id),
      );
  }
}
