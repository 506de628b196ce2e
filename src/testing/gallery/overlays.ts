/*
 * Shows what opens above a page: a context menu, and a row of buttons for the dialogs of
 * CoreDomUtils. Each button calls the open function of its entry, and questions pass through one
 * method that turns their outcome into a word below the buttons.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { GalleryExample } from './example';

export const overlayExamples: GalleryExample[] = [
  {
    title: 'A menu',
    template: `
      <core-context-menu title="Glossary">
        <core-context-menu-item content="Refresh" iconAction="fas-arrows-rotate" [priority]="5" (action)="done = 'refreshed'"></core-context-menu-item>
        <core-context-menu-item content="Show authors" iconAction="toggle" [priority]="4" [(toggle)]="authors"></core-context-menu-item>
        <core-context-menu-item content="Synchronising" iconAction="spinner" [priority]="3"></core-context-menu-item>
        <core-context-menu-item content="Unread" badge="7" badgeClass="ion-color ion-color-danger" [priority]="2"></core-context-menu-item>
        <core-context-menu-item content="Open in browser" href="https://school.example"></core-context-menu-item>
      </core-context-menu>
      <p>{{ done }}</p>
    `,
    context: class {
      done = '';
      /**
       * Bound in both directions to the menu item, so the item reads it and writes it back.
       */
      authors = true;
    },
  },
  {
    title: 'Dialogs',
    template:
      '<ion-button *ngFor="let dialog of dialogs" size="small" fill="outline" (click)="dialog.open()">{{ dialog.name }}</ion-button><p>{{ answer }}</p>',
    context: class {
      answer = '';
      /**
       * The open functions are arrows, so "this" stays the context object although the template
       * calls them as dialog.open().
       */
      dialogs = [
        {
          name: 'Alert',
          open: () => CoreDomUtils.showAlert('No connection', 'You can go on. What you write is sent later.'),
        },
        {
          name: 'Question',
          open: () =>
            this.ask(CoreDomUtils.showConfirm('Your answers are not saved yet.', 'Leave the quiz?', 'Leave', 'Stay')),
        },
        {
          name: 'Password',
          open: () => this.ask(CoreDomUtils.promptPassword({ title: 'Marine biology', placeholder: 'Enrolment key' })),
        },
        { name: 'Toast', open: () => CoreDomUtils.showToast('Saved') },
        {
          name: 'Loading',
          open: async () => {
            // The dialog has to exist before it can be dismissed, so the timer of 1.5 seconds
            // starts only after it is there.
            const loading = await CoreDomUtils.showModalLoading();
            setTimeout(() => void loading.dismiss(), 1500);
          },
        },
      ];

      /**
       * A promise that resolves gives "Yes" and one that rejects gives "No". Handling both here
       * keeps a cancelled dialog from becoming an unhandled rejection. The resolved value is
       * dropped, so a password that was typed in also shows only "Yes".
       */
      private async ask(question: Promise<unknown>): Promise<void> {
        this.answer = await question.then(
          () => 'Yes',
          () => 'No',
        );
      }
    },
  },
];
