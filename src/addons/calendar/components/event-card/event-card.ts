/*
 * Presents a single event that the parent has to provide, and passes a number back through
 * `chosen`; it loads and changes nothing itself.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { AddonCalendarEventToDisplay } from '../../types';

/** An event in a list. */
@Component({
  selector: 'addon-calendar-event-card',
  templateUrl: './event-card.html',
  styleUrl: './event-card.scss',
  standalone: false,
})
export class AddonCalendarEventCardComponent {
  @Input({ required: true }) event!: AddonCalendarEventToDisplay;
  @Output() readonly chosen = new EventEmitter<number>();
}
