/*
 * Supplies examples of content components: messages, a collapsible text, activity icons, charts, a
 * scrolling row and styles limited to one part of the page. Values that are short enough are
 * written in the templates, and the others come from context classes. The scrolling row needs no
 * class, as its events call the controls through the template variable `controls`.
 */
import type { GalleryExample } from './example';

/**
 * Six times the same 57 characters make one paragraph of 342, to give the collapsible element
 * something to shorten.
 */
const LONG_TEXT = '<p>' + 'Seaweed grows where light reaches the ground of the sea. '.repeat(6) + '</p>';

export const contentExamples: GalleryExample[] = [
  {
    title: 'Messages',
    template: `
      <core-message text="Has anybody found the tide tables?" [message]="{ showUserData: true, showTail: true }" [user]="ada" [time]="now"></core-message>
      <core-message text="They are in the second chapter." [message]="{ showTail: true }" [user]="me" [time]="now" [showDelete]="true"></core-message>
      <core-message text="Thanks!" [message]="{ pending: true }" [user]="me"></core-message>
      <core-message text="Never mind." [message]="{ deleted: true }" [user]="me" [showDelete]="true"></core-message>
    `,
    context: class {
      ada = { id: 7, fullname: 'Ada Lovelace' };
      me = { id: 0, fullname: 'Me' };
      /**
       * Read once when the example is created, so the two messages with a time show the same one.
       * The pending and the deleted message get none.
       */
      now = Date.now();
    },
  },
  {
    title: 'A long text',
    template: `<div collapsible-item [innerHTML]="text"></div>`,
    context: class {
      text = LONG_TEXT;
    },
  },
  {
    title: 'Activities',
    template: '<core-mod-icon *ngFor="let name of names" [modname]="name"></core-mod-icon>',
    context: class {
      /**
       * The last name belongs to no activity and shows what the icon component does with such a
       * name.
       */
      names = ['assign', 'quiz', 'forum', 'book', 'chat', 'unknown'];
    },
  },
  {
    title: 'Charts',
    template: `
      <core-chart *ngFor="let type of ['pie', 'bar']" height="200" [type]="type" [data]="[12, 7, 3]" [labels]="['Yes', 'No', 'Not sure']"></core-chart>
    `,
  },
  {
    title: 'A row that scrolls',
    template: `
      <core-horizontal-scroll-controls #controls aria-controls="gallery-row"></core-horizontal-scroll-controls>
      <div id="gallery-row" style="display: flex; overflow-x: auto" (onResize)="controls.updateScrollPosition()" (scroll)="controls.updateScrollPosition()">
        <ion-card *ngFor="let n of [1, 2, 3, 4]" style="flex: 0 0 240px"><ion-card-content>Course {{ n }}</ion-card-content></ion-card>
      </div>
      <core-spacer></core-spacer>
    `,
  },
  {
    title: 'Styles of a site',
    template:
      '<core-style css="b { color: #b3261e }" prefix=".gallery-styled"></core-style><p class="gallery-styled"><b>Red</b></p><p><b>Not red</b></p>',
  },
];
