import { Component } from '@angular/core';
import { ModalController } from '@/core/singletons';

/** A modal that only has a button for refreshing. A tap closes it, and the page that has opened it then refreshes. */
@Component({
  template: `
    <ion-chip class="fab-chip" color="info" (ariaButtonClick)="closeModal()">
      <ion-icon name="fas-arrows-rotate" aria-hidden="true"></ion-icon>
      <ion-label>{{ 'core.refresh' | translate }}</ion-label>
    </ion-chip>
  `,
  styleUrl: './refresh-button-modal.scss',
  standalone: false,
})
export class CoreRefreshButtonModalComponent {
  async closeModal(): Promise<void> {
    await ModalController.dismiss();
  }
}
