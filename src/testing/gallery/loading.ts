/*
 * Shows the states of loading: waiting, failed, and a list that grows as it is scrolled. The
 * context classes imitate slow work with timers, and hand control back through the callback or
 * refresher that the element passes in with its event.
 */
import type { GalleryExample } from './example';

export const loadingExamples: GalleryExample[] = [
  {
    title: 'Content that is loaded',
    template: `
      <ion-button (click)="loaded = !loaded">{{ loaded ? 'Load again' : 'Done' }}</ion-button>
      <core-loading [hideUntil]="loaded"><p>Here it is.</p></core-loading>
    `,
    context: class {
      loaded = false;
    },
  },
  { title: 'In a line', template: '<core-loading [fullscreen]="false" message="Sending your answer"></core-loading>' },
  { title: 'In a row of a list', template: '<ion-item><core-loading></core-loading></ion-item>' },
  {
    title: 'Nothing could be loaded',
    template: '<core-load-error (retry)="doRefresh($event)"></core-load-error>',
    context: class {
      doRefresh(refresher: { complete(): void }): void {
        // The arrow function keeps complete() bound to the refresher, which a bare method
        // reference would lose.
        setTimeout(() => refresher.complete(), 1000);
      }
    },
  },
  {
    title: 'A list that could not go on',
    template: '<core-infinite-loading enabled="true" error="true" (action)="retry($event)"></core-infinite-loading>',
    context: class {
      retry(done: () => void): void {
        setTimeout(done, 1000);
      }
    },
  },
  {
    title: 'A list that goes on',
    template: `
      <ion-list><ion-item *ngFor="let row of rows"><ion-label>Row {{ row }}</ion-label></ion-item></ion-list>
      <core-infinite-loading [enabled]="rows.length < 60" (action)="load($event)"></core-infinite-loading>
    `,
    context: class {
      rows: number[] = [];
      load(done: () => void): void {
        setTimeout(() => {
          // The length is read again for each push, so the numbers go on: 1 to 20, then 21 to 40.
          // After the third load there are 60 rows, and the binding "rows.length < 60" switches
          // further loading off.
          for (let i = 0; i < 20; i++) this.rows.push(this.rows.length + 1);
          // Called after the rows are in, so the element hears of the end when the list has
          // already grown.
          done();
        }, 300);
      }
    },
  },
];
