/*
 * Shows form fields, ways to choose something and the form for a message. The first example uses a
 * reactive form control, which holds its own value and validity. The others keep plain values in
 * the context class, and the events of the components write to them. Some values must match others
 * in the template or in the same class, such as the chosen option and the chosen group.
 */
import { FormControl, Validators } from '@angular/forms';
import type { GalleryExample } from './example';

export const formExamples: GalleryExample[] = [
  {
    title: 'Fields',
    template: `
      <ion-list>
        <ion-item><ion-input labelPlacement="stacked" [formControl]="name"><div slot="label" core-mark-required>Name</div></ion-input></ion-item>
        <core-input-errors [control]="name"></core-input-errors>
        <ion-item>
          <core-show-password name="password">
            <ion-input labelPlacement="stacked" type="password" label="Password" name="password" value="quince"></ion-input>
          </core-show-password>
        </ion-item>
        <ion-item><ion-textarea labelPlacement="stacked" label="About you" [core-auto-rows]="text" [value]="text"></ion-textarea></ion-item>
        <ion-item>
          <ion-select label="Language" interface="action-sheet" value="en"><ion-select-option value="en">English</ion-select-option></ion-select>
        </ion-item>
      </ion-list>
    `,
    context: class {
      /**
       * Empty and required, so it is invalid from the start.
       */
      name = new FormControl('', Validators.required);
      /**
       * Bound twice in the template: as the value of the text area and as the input of
       * `core-auto-rows`. Its three lines give that directive more than one row to fit.
       */
      text = 'First line\nSecond line\nThird line';
      constructor() {
        // A new control is pristine. This puts it in the state it would have after an edit by the
        // user, so `core-input-errors` gets a control that is both invalid and dirty.
        this.name.markAsDirty();
      }
    },
  },
  {
    title: 'Choices',
    template: `
      <core-combobox label="Show" [(selection)]="shown" (onChange)="shown = $event">
        <ion-select-option value="all">All courses</ion-select-option>
        <ion-select-option value="starred">Starred</ion-select-option>
      </core-combobox>
      <br>
      <core-combobox interface="modal" label="Sort by" selection="Last accessed"></core-combobox>
      <core-combobox icon="fas-filter" label="Filter"><ion-select-option value="all">All</ion-select-option></core-combobox>
      <core-group-selector multipleGroupsMessage="What you write is seen by all groups." [groupInfo]="groups" [(selected)]="group">
      </core-group-selector>
      <ion-segment value="1">
        <ion-segment-button value="1"><ion-label>Upcoming</ion-label></ion-segment-button>
        <ion-segment-button value="2"><ion-label>Past</ion-label></ion-segment-button>
      </ion-segment>
      <ion-searchbar placeholder="Search"></ion-searchbar>
    `,
    context: class {
      /**
       * Equals the value of the first option, "All courses". A choice of "Starred" changes it to
       * "starred".
       */
      shown = 'all';
      /**
       * The id of the group "Blue", which is also the default one below. Another start value has
       * to be one of the ids in `groups`.
       */
      group = 1;
      /**
       * Describes a user who can't access all groups in an activity with separate groups. The
       * selector gets the whole object, with both groups to choose from.
       */
      groups = {
        groups: [
          { id: 1, name: 'Blue' },
          { id: 2, name: 'Green' },
        ],
        defaultGroupId: 1,
        canAccessAllGroups: false,
        separateGroups: true,
        visibleGroups: false,
      };
    },
  },
  {
    title: 'A message to send',
    template:
      '<core-send-message-form placeholder="Write a message" (onSubmit)="sent = $event"></core-send-message-form><p>{{ sent }}</p>',
    context: class {
      /**
       * Empty until the form is submitted. Then it holds the message, which appears below the form
       * instead of being sent.
       */
      sent = '';
    },
  },
];
