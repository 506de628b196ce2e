/*
 * Opens a text in the app's viewer, in its usual size or on the whole screen, and opens a web
 * address outside the app.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { GalleryExample } from './example';

/**
 * The sentence is repeated 40 times to make the text long enough to scroll.
 */
const CONTENT = `<p>Write <b>two pages</b> on the tides.</p><ul><li>What moves the water?</li><li>Why twice a day?</li></ul>
  <p>${'A long text scrolls below its title. '.repeat(40)}</p>`;

export const textsExamples: GalleryExample[] = [
  {
    title: 'A text in a viewer',
    template: `
      <ion-button (click)="open()">Open</ion-button>
      <ion-button fill="outline" (click)="open('core-modal-fullscreen')">Open on the whole screen</ion-button>
      <ion-button fill="clear" (click)="leave()">Leave the app</ion-button>
    `,
    context: class {
      /**
       * The first button passes no class, so cssClass is undefined and the viewer gets no extra
       * style.
       */
      open(cssClass?: string): void {
        void CoreTextUtils.viewText('Instructions for the essay', CONTENT, {
          displayCopyButton: true,
          modalOptions: { cssClass },
        });
      }

      leave(): void {
        void CoreUtils.openInBrowser('https://school.example/course/view.php?id=2');
      }
    },
  },
];
