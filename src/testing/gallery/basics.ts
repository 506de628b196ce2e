/*
 * Supplies examples of plain building blocks: a template compiled at run time, class names,
 * colours, buttons, a list and notes. An entry pairs a template string with a context class if it
 * needs values, and the template reads the fields of that class by name. The compiler doesn't
 * check these strings against the classes, so a renamed field has to be changed in both places.
 */
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreEventsProvider } from '@/core/singletons/events';
import type { GalleryExample } from './example';

/**
 * Entries without a context have nothing to look up. The one with the notes loops over an array in
 * the template itself and builds its classes from it, so "info" becomes "core-info-card".
 */
export const basicsExamples: GalleryExample[] = [
  {
    title: 'A template compiled in the running app',
    template:
      '<ion-item *ngFor="let name of names"><ion-label>{{ name | uppercase }}, {{ "core.yes" | translate }}</ion-label></ion-item>',
    context: class {
      /**
       * One name is enough to run the loop and both pipes: "Ada" becomes "ADA", followed by the
       * translation of "core.yes".
       */
      names = ['Ada'];
    },
  },
  {
    title: 'Names that scripts of a site know',
    template: '{{ names }}',
    context: class {
      /**
       * Reads the names from the classes at run time instead of writing them as text. A build that
       * shortens class names would therefore show up here.
       */
      names = [CoreEventsProvider, CoreUtilsProvider].map(({ name }) => name).join(', ');
    },
  },
  {
    title: 'Colours',
    template: `
      <ion-button *ngFor="let color of colors" size="small" [color]="color">{{ color }}</ion-button>
      <p>
        <ion-badge *ngFor="let color of colors" [color]="color">{{ color }}</ion-badge>
      </p>
      <p *ngFor="let color of colors"><ion-text [color]="color">A text in {{ color }}</ion-text></p>
    `,
    context: class {
      /**
       * The template goes through this list three times, so ten colours give ten buttons, ten
       * badges and ten texts.
       */
      colors = ['primary', 'secondary', 'tertiary', 'success', 'warning', 'danger', 'info', 'light', 'medium', 'dark'];
    },
  },
  {
    title: 'Buttons',
    template: `
      <ion-button expand="block">Enrol me</ion-button>
      <ion-button expand="block" fill="outline">Load more</ion-button>
      <ion-button fill="clear">Not now</ion-button>
      <ion-button disabled>Disabled</ion-button>
      <ion-button class="core-button-as-link" fill="clear">Forgotten your password?</ion-button>
    `,
  },
  {
    title: 'A list',
    template: `
      <ion-list>
        <ion-item-divider><ion-label>This week</ion-label></ion-item-divider>
        <ion-item button detail="true">
          <ion-icon name="fas-calendar-days" slot="start" aria-hidden="true"></ion-icon>
          <ion-label><p class="item-heading">Essay on the tides</p><p>Due on Friday, 17:00</p></ion-label>
          <ion-badge slot="end" color="danger">2</ion-badge>
        </ion-item>
        <ion-item button detail="true" class="item-current">
          <ion-icon name="far-comments" slot="start" aria-hidden="true"></ion-icon>
          <ion-label><p class="item-heading">The current row</p><p>Opened beside the list</p></ion-label>
        </ion-item>
        <ion-item><ion-toggle checked>Notifications</ion-toggle></ion-item>
        <ion-item><ion-checkbox>I have read it</ion-checkbox></ion-item>
      </ion-list>
    `,
  },
  {
    title: 'Notes',
    template: `
      <ion-card *ngFor="let role of ['info', 'warning', 'danger', 'success']" [class]="'core-' + role + '-card'">
        <ion-item lines="none">
          <ion-icon name="fas-circle-info" slot="start" aria-hidden="true"></ion-icon>
          <ion-label class="ion-text-wrap">Something to know before you start. It may take two lines.</ion-label>
        </ion-item>
      </ion-card>
    `,
  },
];
