/*
 * Shows a list that stays empty until the button is pressed and then gets a thousand rows through
 * the coreGradually pipe.
 */
import type { GalleryExample } from './example';

export const rowsExamples: GalleryExample[] = [
  {
    title: 'A thousand rows',
    template: `
      <ion-button (click)="rows = all">Show</ion-button>
      <ion-list>
        <ion-item *ngFor="let row of rows | coreGradually" button detail="true">
          <ion-icon name="fas-file-lines" slot="start" aria-hidden="true"></ion-icon>
          <ion-label><p class="item-heading">Row {{ row }}</p><p>Something about it</p></ion-label>
          <core-download-refresh slot="end" status="notdownloaded" [enabled]="true" [loading]="false"></core-download-refresh>
        </ion-item>
      </ion-list>
      <ion-fab core-fab><ion-fab-button aria-label="Add"><ion-icon name="fas-plus" aria-hidden="true"></ion-icon></ion-fab-button></ion-fab>
    `,
    context: class {
      /**
       * The numbers 1 to 1000, made once. The button assigns this same array, so a second press
       * changes nothing for the list.
       */
      all = Array.from({ length: 1000 }, (_, index) => index + 1);
      rows: number[] = [];
    },
  },
];
