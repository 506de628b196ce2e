/*
 * Draws the icon of an event's activity if it has one, and otherwise a round badge whose colour
 * comes from a CSS variable named after the event type. Data of the event goes before the separate
 * `type` and `icon` inputs. Only with an event is there a text for screen readers.
 */
import { Component, Input } from '@angular/core';
import type { AddonCalendarEventToDisplay } from '../../types';

/** What kind of event it is: the icon of its activity, or of its type. */
@Component({
  selector: 'addon-calendar-event-icon',
  template: `
    @if (event?.moduleIcon) {
      <core-mod-icon
        [modicon]="event!.moduleIcon"
        [modname]="event!.modulename!"
        [componentId]="event!.instance ?? undefined"
        [purpose]="event!.purpose ?? 'other'"
        [showAlt]="false"
      ></core-mod-icon>
    } @else {
      <span class="badge" [style.--type-color]="'var(--addon-calendar-' + (event?.eventtype ?? type) + ')'">
        <ion-icon [name]="event?.eventIcon ?? icon" aria-hidden="true"></ion-icon>
      </span>
    }
    @if (event) {
      <span class="sr-only">{{ 'addon.calendar.type' + event.formattedType | translate }} {{ event.iconTitle }}</span>
    }
  `,
  styles: `
    .badge {
      display: flex;
      align-items: center;
      justify-content: center;
      width: 40px;
      height: 40px;
      border-radius: 50%;
      background: var(--type-color);
      color: #fff;
      font-size: 18px;
    }
  `,
  standalone: false,
})
export class AddonCalendarEventIconComponent {
  /**
   * Without it, a `type` of `course` gives the colour `var(--addon-calendar-course)`, and `icon`
   * is drawn on it.
   */
  @Input() event?: AddonCalendarEventToDisplay;
  /** Without an event: the type, and its icon. */
  @Input() type = '';
  @Input() icon = '';
}
