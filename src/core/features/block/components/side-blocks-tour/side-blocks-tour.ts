import { Component } from '@angular/core';
import { CoreUserTours } from '@/core/features/usertours/services/user-tours';

/** Explains the button at the edge of the screen that opens the blocks. */
@Component({
  selector: 'core-block-side-blocks-tour',
  template: `
    <h1>{{ 'core.block.tour_navigation_dashboard_title' | translate }}</h1>
    <p>{{ 'core.block.tour_navigation_dashboard_content' | translate }}</p>
    <ion-button expand="block" (click)="dismiss()">{{ 'core.endonesteptour' | translate }}</ion-button>
  `,
  standalone: false,
})
export class CoreBlockSideBlocksTourComponent {
  async dismiss(): Promise<void> {
    await CoreUserTours.dismiss();
  }
}
