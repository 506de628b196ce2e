/*
 * Content of the tour that the user menu button describes in its options: a title, a text and a
 * button, which ends the tour through the service that shows it.
 */
import { Component } from '@angular/core';
import { CoreUserTours } from '@/core/features/usertours/services/user-tours';

/** Explains that the picture in the corner opens the user menu. */
@Component({
  selector: 'core-mainmenu-user-menu-tour',
  template: `
    <h1>{{ 'core.mainmenu.usermenutourtitle' | translate }}</h1>
    <p>{{ 'core.mainmenu.usermenutourdescription' | translate }}</p>
    <ion-button expand="block" (click)="dismiss()">{{ 'core.endonesteptour' | translate }}</ion-button>
  `,
  standalone: false,
})
export class CoreMainMenuUserMenuTourComponent {
  dismiss(): void {
    void CoreUserTours.dismiss();
  }
}
