/*
 * Supplies two gallery examples, each a template paired with a class whose members the template
 * reads by name, so a rename has to be made on both sides. The reminder rows and the popover share
 * one moment, worked out when the module loads.
 */
import {
  CoreRemindersDateComponent,
  CoreRemindersSetButtonComponent,
  CoreRemindersSetReminderMenuComponent,
} from '@/core/features/reminders/components/components.module';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { GalleryExample } from './example';

/**
 * In seconds, while `Date.now()` gives milliseconds. It is set once, 90 minutes ahead, so it has
 * passed if the page stays open longer than that.
 */
const soon = Math.round(Date.now() / 1000) + 90 * 60;

export const usersExamples: GalleryExample[] = [
  {
    title: 'Avatars',
    template: `
      <div style="display: flex; flex-wrap: wrap; gap: 16px; align-items: center; padding: 16px">
        <core-user-avatar *ngFor="let user of users" [user]="user" checkOnline="true"></core-user-avatar>
        <core-user-avatar *ngFor="let user of users" [user]="user" checkOnline="true" style="--core-avatar-size: 28px"></core-user-avatar>
        <core-user-avatar [user]="users[0]" checkOnline="true" style="--core-avatar-size: 96px"></core-user-avatar>
      </div>
      <ion-list>
        <ion-item *ngFor="let user of users" button detail="true" core-user-link [userId]="user.id">
          <core-user-avatar slot="start" [user]="user" [linkProfile]="false"></core-user-avatar>
          <ion-label><p class="item-heading">{{ user.fullname }}</p><p>Last access: today</p></ion-label>
        </ion-item>
      </ion-list>
    `,
    context: class {
      /**
       * Each entry fills in different fields: only the first has `isonline`, only the second a
       * picture. The template also takes `users[0]` for the large avatar, so the list must not be
       * empty.
       */
      users = [
        { id: 2, fullname: 'Ada Marsh', firstname: 'Ada', lastname: 'Marsh', isonline: true },
        { id: 3, fullname: 'Mei Lin', profileimageurl: 'assets/img/group-avatar.svg' },
        { id: 4, fullname: 'Samuel Okafor' },
      ];
    },
  },
  {
    title: 'Reminders',
    template: `
      <core-dynamic-component *ngFor="let date of dates" [component]="dateClass" [data]="date"></core-dynamic-component>
      <core-dynamic-component *ngFor="let button of buttons" [component]="buttonClass" [data]="button"></core-dynamic-component>
      <ion-button size="small" fill="outline" (click)="openMenu($event)">Menu</ion-button>
    `,
    context: class {
      /**
       * A template reaches only members of its context, not the imports, so the classes are held
       * in fields.
       */
      dateClass = CoreRemindersDateComponent;
      buttonClass = CoreRemindersSetButtonComponent;
      /**
       * Each object is passed whole as `[data]`. The second `relativeTo` lies 900000 seconds, or
       * 10 days and 10 hours, before `soon`.
       */
      dates = [
        { label: 'Due:', time: soon },
        { label: 'Closes:', time: soon, relativeTo: soon - 900000 },
      ];
      /**
       * Two cases that a plain truthiness test would take for the same.
       */
      buttons = [{ timebefore: undefined }, { timebefore: 0 }];

      openMenu(event: Event): void {
        void CoreDomUtils.openPopover({
          event,
          component: CoreRemindersSetReminderMenuComponent,
          componentProps: { initialValue: 5400, eventTime: soon, noReminderLabel: 'core.reminders.delete' },
        });
      }
    },
  },
];
