import type { GalleryExample } from './example';

export const basicsExamples: GalleryExample[] = [
  {
    title: 'A template compiled in the running app',
    template: '<ion-item *ngFor="let name of names"><ion-label>{{ name | uppercase }}, {{ "core.yes" | translate }}</ion-label></ion-item>',
    context: class { names = ['Ada']; },
  },
];
