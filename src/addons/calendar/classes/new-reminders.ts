/*
 * Collects the reminders for an event that is still being created, each with a label ready to
 * show. Entries come from the default setting or from the user's choice in a popover, and stay in
 * this list until they are removed.
 */
import {
  CoreRemindersSetReminderMenuComponent,
  type CoreRemindersSetReminderMenuResult,
} from '@/core/features/reminders/components/set-reminder-menu/set-reminder-menu';
import { REMINDERS_DISABLED } from '@/core/features/reminders/constants';
import { CoreReminders, CoreRemindersService } from '@/core/features/reminders/services/reminders';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { AddonCalendarNewReminder } from '../types';

interface Entry extends AddonCalendarNewReminder {
  label: string;
}

/** The reminders that a new event will get. */
export class AddonCalendarNewReminders {
  entries: Entry[] = [];

  async addDefault(): Promise<void> {
    const time = await CoreReminders.getDefaultNotificationTime();
    // Has no time of its own, unlike an entry that the user chose: the time read here serves only
    // for the label.
    if (time !== REMINDERS_DISABLED) this.entries.push({ label: labelOf(time, true) });
  }

  /** @param timestart When the event begins, in seconds. */
  async ask(event: Event, timestart: number): Promise<void> {
    const choice = await CoreDomUtils.openPopover<CoreRemindersSetReminderMenuResult>({
      event,
      component: CoreRemindersSetReminderMenuComponent,
      componentProps: { eventTime: timestart },
    });
    const time = choice?.timeBefore;
    // Closing the popover without a choice adds nothing. The test is against undefined because 0
    // is a valid time too.
    if (time !== undefined) this.entries.push({ time, label: labelOf(time) });
  }

  remove(entry: Entry): void {
    // Compares objects, not times, so of two entries with the same time only the given one goes.
    this.entries = this.entries.filter((candidate) => candidate !== entry);
  }
}

function labelOf(time: number, isDefault = false): string {
  const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(time);
  return CoreReminders.getUnitValueLabel(value, unit, isDefault);
}
