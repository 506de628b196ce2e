import { Component, Input } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { LocalNotifications, Translate } from '@/core/singletons';
import { REMINDERS_DISABLED } from '../../constants';
import { CoreReminders } from '../../services/reminders';
import {
  CoreRemindersSetReminderMenuComponent,
  type CoreRemindersSetReminderMenuResult,
} from '../set-reminder-menu/set-reminder-menu';

/** A bell with which the user sets, changes or deletes the reminder for a date. */
@Component({
  selector: 'core-reminders-set-button',
  templateUrl: './set-button.html',
  styleUrl: './set-button.scss',
  standalone: false,
})
export class CoreRemindersSetButtonComponent {
  @Input() component?: string;
  @Input() instanceId?: number;
  @Input() type?: string;
  @Input() label = '';
  /** How long before the date the user is reminded, in seconds. Undefined when there is no reminder. */
  @Input() timebefore?: number;
  /** The date, in seconds. */
  @Input() time = -1;
  @Input() title = '';
  @Input() url = '';

  get labelClean(): string {
    return this.label.replace(':', '');
  }

  async setReminder(event: Event): Promise<void> {
    if (!this.component || !this.instanceId || !this.type) return;
    event.preventDefault();
    event.stopPropagation();

    try {
      if (this.timebefore === undefined) {
        LocalNotifications.askPermission();
        return await this.saveReminder(0);
      }

      const choice = await CoreDomUtils.openPopover<CoreRemindersSetReminderMenuResult>({
        event,
        component: CoreRemindersSetReminderMenuComponent,
        componentProps: {
          initialValue: this.timebefore,
          eventTime: this.time,
          noReminderLabel: 'core.reminders.delete',
        },
      });
      if (choice) await this.saveReminder(choice.timeBefore);
    } catch (error) {
      // without a message, the user would not know why the bell hasn't changed
      void CoreDomUtils.showErrorModal(error);
    }
  }

  /** @param timebefore Undefined to delete the reminder. */
  async saveReminder(timebefore?: number): Promise<void> {
    const { component, instanceId, type, time, url } = this;
    if (!component || !instanceId || !type) return;

    await CoreReminders.removeReminders({ component, instanceId, type });
    this.timebefore = undefined;
    if (timebefore === undefined || timebefore === REMINDERS_DISABLED) {
      await CoreDomUtils.showToast('core.reminders.reminderunset', true);
      return;
    }

    try {
      await CoreReminders.addReminder({
        component,
        instanceId,
        type,
        timebefore,
        time,
        title: `${this.label} ${this.title}`,
        url,
      });
    } catch (error) {
      // the notification could not be scheduled, so the stored reminder has to go
      await CoreReminders.removeReminders({ component, instanceId, type });
      throw error;
    }
    this.timebefore = timebefore;
    const date = CoreTimeUtils.userDate((time - timebefore) * 1000);
    await CoreDomUtils.showToast(Translate.instant('core.reminders.reminderset', { $a: date }));
  }
}
