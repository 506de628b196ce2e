/*
 * Opens native screens from a row of buttons and prints what comes back. A button calls `open` of
 * its entry, which hands the real call to `show`, and that writes the outcome to `answer` below
 * the buttons.
 */
import { Camera, InAppBrowser, LocalNotifications, MediaCapture, QRScanner } from '@/core/singletons';
import { PictureSource } from '@/device';
import type { GalleryExample } from './example';

/** The screens that the device shows by itself. A button opens each one. */
export const deviceExamples: GalleryExample[] = [
  {
    title: 'Screens of the device',
    template:
      '<ion-button *ngFor="let screen of screens" expand="block" (click)="screen.open()">{{ screen.name }}</ion-button><p>{{ answer }}</p>',
    context: class {
      answer = '';
      /**
       * Arrow functions keep `this` on the context object, although the template calls them as
       * `screen.open()`.
       */
      screens = [
        { name: 'In-app browser', open: () => this.show(async () => void InAppBrowser.open('about:blank')) },
        { name: 'QR scanner', open: () => this.show(() => QRScanner.scan()) },
        { name: 'Camera', open: () => this.show(() => Camera.getPicture({ source: PictureSource.CAMERA })) },
        { name: 'Video', open: () => this.show(() => MediaCapture.captureVideo()) },
        {
          name: 'Notification',
          open: () => this.show(() => LocalNotifications.schedule({ id: 1, title: 'Essay', text: 'Due in one hour' })),
        },
      ];

      async show(open: () => Promise<unknown>): Promise<void> {
        // A failure becomes its text instead of an exception. JSON.stringify answers undefined for
        // a call without a result, and 'closed' is shown then.
        this.answer = JSON.stringify(await open().catch(String)) ?? 'closed';
      }
    },
  },
];
