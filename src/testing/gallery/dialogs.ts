/*
 * Opens the app's dialogs, one for each button. The keys of one table are both the labels of the
 * buttons and the way back to the function that opens the dialog, so a new entry there is all that
 * a new button needs. Two small components serve as content for the sheet and the modals. What a
 * dialog answers is dropped, as only its look and behaviour matter here.
 */
import { Component } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSiteError } from '@/core/classes/errors/site-error';
import { CoreModalComponent } from '@/core/classes/modal-component';
import { CoreContextMenuPopoverComponent } from '@/core/components/context-menu-popover/context-menu-popover';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreModals } from '@/core/services/modals';
import { CoreSharedModule } from '@/core/shared.module';
import type { GalleryExample } from './example';

/**
 * Has no code of its own: the `close` in its template is inherited from the base class, with a
 * string as the result, here 'done'.
 */
@Component({
  template: `<div class="ion-padding">
    <h2>Record a note</h2>
    <p>It is sent with your answer.</p>
    <ion-button expand="block" (click)="close('done')">Done</ion-button>
  </div>`,
  imports: [CoreSharedModule],
})
class SheetComponent extends CoreModalComponent<string> {}

/**
 * Content for two entries, the modal and the side modal, so that they differ only in how they are
 * opened.
 */
@Component({
  template: ` <ion-header
      ><ion-toolbar
        ><ion-title><h1>Filter</h1></ion-title></ion-toolbar
      ></ion-header
    >
    <ion-content class="ion-padding"><p>Choose what the calendar shows.</p></ion-content>`,
  imports: [CoreSharedModule],
})
class ModalComponent {}

/**
 * The encoding is needed because of the colours: a bare # would start the fragment of the address
 * and cut off the picture. "#0b6690" becomes "%230b6690".
 */
const IMAGE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300"><rect width="400" height="300" fill="#0b6690"/><circle cx="200" cy="150" r="90" fill="#f2c064"/></svg>')}`;
/**
 * Contains markup and quotes, to show how the details of an error treat them.
 */
const DETAILS =
  'The site answered with <b>another language</b> than the app expects.<br>Try the address without "/login".';

/**
 * Every function gets the click event, but only the popover passes it on. The others can leave the
 * parameter out.
 */
const DIALOGS: Record<string, (event: Event) => Promise<unknown>> = {
  Alert: () => CoreDomUtils.showAlert('Saved', 'Your answer will be sent as soon as you are <b>online</b> again.'),
  Question: () => CoreDomUtils.showConfirm('Do you want to leave this page? Your changes are not saved.'),
  Delete: () => CoreDomUtils.showDeleteConfirm(),
  Prompt: () => CoreDomUtils.showPrompt('What shall this file be called?', 'Rename', 'Name', 'text'),
  'Longer text': () =>
    CoreDomUtils.showTextareaPrompt('Report', 'What is wrong with this post?', ['Cancel', 'Send'], 'Your words'),
  Error: () => CoreDomUtils.showErrorModal(new CoreNetworkError()),
  'Error with details': () =>
    CoreDomUtils.showErrorModal(
      new CoreSiteError({
        message: 'This site cannot be reached.',
        errorcode: 'invalidresponse',
        errorDetails: DETAILS,
      }),
    ),
  Loading: () => CoreDomUtils.showModalLoading('Sending your answer'),
  Toast: () => CoreDomUtils.showToast('Copied', false, 100000),
  Modal: () => CoreDomUtils.openModal({ component: ModalComponent }),
  'Side modal': () => CoreDomUtils.openSideModal({ component: ModalComponent }),
  Password: () =>
    CoreDomUtils.promptPassword({
      title: 'Enrolment key',
      // Refuses whatever is entered, so the error of the dialog can be seen. For "abc" it answers
      // { password: 'abc', validated: false } with the error, and a missing password counts as an
      // empty one.
      validator: async (password = '') => ({ password, validated: false, error: 'core.invalidpassword' }),
    }),
  Sheet: () => CoreModals.openSheet(SheetComponent),
  Image: () => CoreDomUtils.viewImage(IMAGE, 'The sun over a pond'),
  Popover: (event) =>
    CoreDomUtils.openPopover({
      component: CoreContextMenuPopoverComponent,
      componentProps: { title: 'Course', items: [{ content: 'Download' }, { content: 'Refresh' }] },
      event,
    }),
};

export const dialogsExamples: GalleryExample[] = [
  {
    title: 'Dialogs',
    template:
      '<ion-button *ngFor="let name of names" size="small" fill="outline" (click)="open(name, $event)">{{ name }}</ion-button>',
    context: class {
      /**
       * Keys that aren't whole numbers keep the order in which they are written, so the buttons
       * appear in the order of the table.
       */
      names = Object.keys(DIALOGS);
      /**
       * The name comes from `names` and is therefore a key of the table.
       */
      open(name: string, event: Event): void {
        void DIALOGS[name](event).catch(() => undefined); // fails when the dialog is cancelled
      }
    },
  },
];
