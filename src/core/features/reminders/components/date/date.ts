import { Component, Input, type OnInit } from '@angular/core';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { CoreReminders } from '../../services/reminders';

/** A date, with a button to be reminded of it while it is still to come. */
@Component({ selector: 'core-reminders-date', templateUrl: './date.html', styleUrl: './date.scss', standalone: false })
export class CoreRemindersDateComponent implements OnInit {
  /** Component, instance and type say together what the date is of. Without one of them, nobody can be reminded. */
  @Input() component?: string;
  @Input() instanceId?: number;
  @Input() type?: string;
  @Input() label = '';
  /** In seconds. */
  @Input() time = 0;
  /** Shows how far the date is from this one, in seconds. */
  @Input() relativeTo = 0;
  /** Title of the notification. */
  @Input() title = '';
  @Input() url = '';

  readableTime = '';
  showReminderButton = false;
  timebefore?: number;

  async ngOnInit(): Promise<void> {
    const { component, instanceId, type } = this;
    this.readableTime = this.getReadableTime();
    if (!component || !instanceId || !type || !CoreReminders.isEnabled() || this.time <= CoreTimeUtils.timestamp()) return;

    const [reminder] = await CoreReminders.getReminders({ component, instanceId, type });
    this.timebefore = reminder?.timebefore;
    // the date may have been moved since: the bell stands for the one that is shown
    if (reminder && reminder.time !== this.time) void CoreUtils.ignoreErrors(CoreReminders.updateReminder({ ...reminder, time: this.time }));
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
