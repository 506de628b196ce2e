/*
 * Shows the default time of reminders and lets the user change it in a popover. The label is
 * worked out from the stored time, both at the start and after each change.
 */
import { Component, type OnInit } from '@angular/core';
import {
  CoreRemindersSetReminderMenuComponent,
  type CoreRemindersSetReminderMenuResult,
} from '@/core/features/reminders/components/set-reminder-menu/set-reminder-menu';
import { REMINDERS_DISABLED } from '@/core/features/reminders/constants';
import { CoreReminders, CoreRemindersService } from '@/core/features/reminders/services/reminders';
import { CoreDomUtils } from '@/core/services/dom-utils';

/** How long before an event the device reminds, if the user says nothing else. */
@Component({ selector: 'page-addon-calendar-settings', templateUrl: './settings.html', standalone: false })
export class AddonCalendarSettingsPage implements OnInit {
  /** In seconds. */
  defaultTime = 0;
  defaultTimeLabel = '';

  ngOnInit(): void {
    void this.updateDefaultTimeLabel();
  }

  async updateDefaultTimeLabel(): Promise<void> {
    this.defaultTime = await CoreReminders.getDefaultNotificationTime();
    const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(this.defaultTime);
    this.defaultTimeLabel = CoreReminders.getUnitValueLabel(value, unit);
  }

  async changeDefaultTime(event: Event): Promise<void> {
    event.stopPropagation();
    event.preventDefault();
    const choice = await CoreDomUtils.openPopover<CoreRemindersSetReminderMenuResult>({
      event,
      component: CoreRemindersSetReminderMenuComponent,
      componentProps: { initialValue: this.defaultTime, noReminderLabel: 'core.settings.disabled' },
    });
    // Closing the popover without a choice leaves the setting as it was.
    if (!choice) return;
    // A choice without a time means no reminders. The operator ?? keeps a time of 0, which ||
    // would turn into disabled.
    await CoreReminders.setDefaultNotificationTime(choice.timeBefore ?? REMINDERS_DISABLED);
    // Reads the stored value again, which updates defaultTime for the next popover as well.
    await this.updateDefaultTimeLabel();
  }
}
