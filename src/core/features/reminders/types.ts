import type { CoreRemindersUnits } from './constants';

/** A notification that the user wants some time before a date. */
export interface CoreReminderData {
  /** The feature that the date belongs to. Its observer of clicks opens it. */
  component: string;
  /** What has the date, in that feature. */
  instanceId: number;
  /** Which of its dates it is. */
  type: string;
  /** The date, in seconds. */
  time: number;
  /** How long before the date, in seconds; `DEFAULT_REMINDER_TIMEBEFORE` for the site's default. */
  timebefore: number;
  title: string;
  url?: string | null;
}

export interface CoreReminderRecord extends CoreReminderData {
  id: number;
}

/** What the data of a reminder's notification hold, besides component and site. */
export interface CoreReminderNotificationData {
  reminderId: number;
  instanceId: number;
}

export interface CoreReminderValueAndUnit {
  value: number;
  unit: CoreRemindersUnits;
}
