/*
 * Shows an icon, a text and a button in a box with the colors of a popover. The component keeps no
 * state: a click on the button goes through `dismiss` to the service for user tours.
 */
import { Component } from '@angular/core';
import { CoreUserTours } from '@/core/features/usertours/services/user-tours';

/** Explains that swiping leads to the next item. */
@Component({
  selector: 'core-swipe-navigation-tour',
  template: `
    <ion-icon name="kestro-swipe-navigation" aria-hidden="true"></ion-icon>
    <p role="heading" aria-level="2">{{ 'core.swipenavigationtourdescription' | translate }}</p>
    <ion-button expand="block" fill="outline" (click)="dismiss()">{{ 'core.endonesteptour' | translate }}</ion-button>
  `,
  styles: `
    :host {
      display: block;
      max-width: 320px;
      padding: 16px;
      border-radius: var(--core-radius);
      background: var(--popover-background);
      color: var(--ion-text-color);
      text-align: center;
    }
    ion-icon {
      font-size: 96px;
    }
    ion-button {
      --color: currentcolor;
      --border-color: currentcolor;
    }
  `,
  standalone: false,
})
export class CoreSwipeNavigationTourComponent {
  async dismiss(): Promise<void> {
    // No tour is named here, so which one ends is up to the service.
    await CoreUserTours.dismiss();
  }
}
