import type { CoreRemindersUnits } from './constants';

/** A notification that comes some time before a date. */
export interface CoreReminderData {
  /** The feature to which the date belongs. It also opens the page when the user taps the notification. */
  component: string;
  /** Id of the item with the date. */
  instanceId: number;
  /** Which date of the item it is. */
  type: string;
  /** The date, in seconds. */
  time: number;
  /** How long before the date the reminder comes, in seconds. `DEFAULT_REMINDER_TIMEBEFORE` for the site's default. */
  timebefore: number;
  title: string;
  url?: string | null;
}

export interface CoreReminderRecord extends CoreReminderData {
  id: number;
}

/** The data of a notification, besides component and site. */
export interface CoreReminderNotificationData {
  reminderId: number;
  instanceId: number;
}

export interface CoreReminderValueAndUnit {
  value: number;
  unit: CoreRemindersUnits;
}
