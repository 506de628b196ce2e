/*
 * Shows elements that tell how something stands: empty boxes, progress, downloads, errors, timers
 * and formatted values. Most are plain templates. Where a value has to change or depends on the
 * present time, a small context class supplies it.
 */
import type { GalleryExample } from './example';

/**
 * In the progress bars the values are plain attributes and arrive as strings. The last one, -1,
 * lies outside 0 to 100.
 */
export const statusExamples: GalleryExample[] = [
  {
    title: 'Empty',
    template:
      '<div style="height: 300px"><core-empty-box icon="fas-comments" message="Nobody has written yet. Be the first!"></core-empty-box></div>',
  },
  {
    title: 'Empty, dimmed, with more inside',
    template: `
      <core-empty-box icon="fas-circle-arrow-left" message="Choose something from the list." [dimmed]="true">
        <ion-button>Add an entry</ion-button>
      </core-empty-box>
    `,
  },
  {
    title: 'Progress',
    template: `
      <core-progress-bar progress="42.9"></core-progress-bar>
      <core-progress-bar progress="80" color="success" text="4 / 5" a11yText="core.downloading"></core-progress-bar>
      <core-progress-bar progress="-1"></core-progress-bar>
    `,
  },
  {
    title: 'Downloads',
    template: `
      <ion-item *ngFor="let status of statuses">
        <ion-label>{{ status }}</ion-label>
        <core-download-refresh slot="end" [status]="status" [enabled]="true" [loading]="false" [canTrustDownload]="true" (action)="last = $event">
        </core-download-refresh>
      </ion-item>
      <ion-item><ion-label>Still looking</ion-label><core-download-refresh slot="end"></core-download-refresh></ion-item>
    `,
    context: class {
      /**
       * Each string is both the label of a row and the status given to its button. The extra row
       * below the loop passes no status at all.
       */
      statuses = ['notdownloaded', 'downloading', 'downloaded', 'outdated'];
      /**
       * Stays undefined until a button sends its first event.
       */
      last?: boolean;
    },
  },
  {
    title: 'A button that works',
    template: `
      <core-button-with-spinner [loading]="isWorking"><ion-button (click)="work()">Sync now</ion-button></core-button-with-spinner>
    `,
    context: class {
      isWorking = false;
      /**
       * Sets the flag at once and clears it after a second, so the spinner has something to show.
       */
      work(): void {
        this.isWorking = true;
        setTimeout(() => (this.isWorking = false), 1000);
      }
    },
  },
  {
    title: 'Details of an error',
    template:
      '<core-error-info errorCode="wsfunctionnotavailable" errorDetails="The function <b>core_x</b> is not available."></core-error-info>',
  },
  {
    title: 'Times',
    template: `
      <core-timer timerText="Time left" [hiddable]="true" [endTime]="end"></core-timer>
      <core-timer mode="basic" align="end" timerText="Time left" [endTime]="end - 550"></core-timer>
      <core-timer [endTime]="1"></core-timer>
      <core-chrono [running]="true"></core-chrono>
    `,
    context: class {
      /**
       * In seconds, not milliseconds, and ten minutes ahead of the moment the example is created.
       * The second timer takes 550 off and so starts with about 50 seconds left. The third ends at
       * second 1, which is long past.
       */
      end = Math.round(Date.now() / 1000) + 600;
    },
  },
  {
    title: 'Formats',
    template: `
      <p>{{ 2048000 | coreBytesToSize }} · {{ 3725 | coreDuration }} · {{ 3725 | coreSecondsToHMS }}</p>
      <p>{{ now / 1000 | coreDateDayOrTime }} · {{ now / 1000 - 200000 | coreDateDayOrTime }} · {{ now / 1000 - 90 | coreTimeAgo }}</p>
      <p>{{ now | coreFormatDate }} · {{ now | coreFormatDate: 'strftimetime' }} · {{ now | coreToLocaleString }}</p>
      <p [innerHTML]="'See https://school.example/help.' | coreCreateLinks"></p>
    `,
    context: class {
      /**
       * In milliseconds, so the template divides by 1000 for the pipes that count in seconds.
       * Taking off 200000 seconds goes back a little more than two days, and 90 is a minute and a
       * half. The fixed 3725 is 1 hour, 2 minutes and 5 seconds.
       */
      now = Date.now();
    },
  },
];
