/*
 * Holds a number and a unit and hands both back, unconverted, as the result of the popover. The
 * menu that opened it multiplies them: 2 with the unit DAY becomes 172800 seconds.
 */
import { Component, ElementRef, inject, Input } from '@angular/core';
import { CoreRemindersUnits } from '../../constants';
import type { CoreReminderValueAndUnit } from '../../types';

/** Lets the user enter how long before a date the reminder comes. Shown in a popover. */
@Component({ templateUrl: './set-reminder-custom.html', styleUrl: '../popover.scss', standalone: false })
export class CoreRemindersSetReminderCustomComponent {
  /** Null while the field is empty. */
  @Input() customValue: number | null = 10;
  @Input() customUnits = CoreRemindersUnits.MINUTE;

  readonly customUnitsOptions = [
    { value: CoreRemindersUnits.MINUTE, label: 'core.minutes' },
    { value: CoreRemindersUnits.HOUR, label: 'core.hours' },
    { value: CoreRemindersUnits.DAY, label: 'core.days' },
    { value: CoreRemindersUnits.WEEK, label: 'core.weeks' },
  ];

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * With an empty field nothing happens, and the popover stays open.
   */
  async set(): Promise<void> {
    if (this.customValue !== null) await this.close({ value: this.customValue, unit: this.customUnits });
  }

  /**
   * Without a result the popover answers undefined, which the menu takes as no choice.
   */
  async close(result?: CoreReminderValueAndUnit): Promise<void> {
    await this.element.closest('ion-popover')?.dismiss(result);
  }
}
