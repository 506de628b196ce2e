import { Component, Input, type OnChanges } from '@angular/core';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { CoreReminders } from '../../services/reminders';

/** A date. As long as it is in the future, it has a button for setting a reminder. */
@Component({ selector: 'core-reminders-date', templateUrl: './date.html', styleUrl: './date.scss', standalone: false })
export class CoreRemindersDateComponent implements OnChanges {
  /** Component, instance and type identify the date. If one of them is missing, there is no button. */
  @Input() component?: string;
  @Input() instanceId?: number;
  @Input() type?: string;
  @Input() label = '';
  /** In seconds. */
  @Input() time = 0;
  /** If given, the time between this date and the other one is shown. In seconds. */
  @Input() relativeTo = 0;
  /** Title of the notification. */
  @Input() title = '';
  @Input() url = '';

  readableTime = '';
  showReminderButton = false;
  timebefore?: number;

  /** Also after a refresh of the page: the date may have been moved on the site. */
  async ngOnChanges(): Promise<void> {
    const { component, instanceId, type } = this;
    this.readableTime = this.getReadableTime();
    if (!component || !instanceId || !type || !CoreReminders.isEnabled() || this.time <= CoreTimeUtils.timestamp()) {
      this.showReminderButton = false;
      return;
    }

    const [reminder] = await CoreReminders.getReminders({ component, instanceId, type });
    this.timebefore = reminder?.timebefore;
    // The date may have changed since the reminder was set, so the reminder is moved.
    if (reminder && reminder.time !== this.time)
      void CoreUtils.ignoreErrors(CoreReminders.updateReminder({ ...reminder, time: this.time }));
    this.showReminderButton = true;
  }

  private getReadableTime(): string {
    if (!this.relativeTo) return CoreTimeUtils.userDate(this.time * 1000, 'core.strftimedatetime');

    const distance = Math.abs(this.time - this.relativeTo);
    const datediffstr = distance ? CoreTime.formatTime(distance, 3) : `0 ${Translate.instant('core.secs')}`;
    const side = this.time > this.relativeTo ? 'after' : 'before';
    return Translate.instant(`core.course.relativedatessubmissionduedate${side}`, { $a: { datediffstr } });
  }
}
