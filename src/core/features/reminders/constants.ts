import { CoreConstants } from '@/core/constants';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const REMINDERS_TABLE_NAME = 'core_reminders';

/** Takes the place of the time before the date, for reminders that use the site's default. */
export const DEFAULT_REMINDER_TIMEBEFORE = -1;
/** Stands for "no reminder", both as the default of a site and as a choice of the user. */
export const REMINDERS_DISABLED = -1;
export const DEFAULT_NOTIFICATION_TIME_SETTING = 'CoreRemindersDefaultNotification';
export const DEFAULT_NOTIFICATION_TIME_CHANGED = 'CoreRemindersDefaultNotificationChangedEvent';

/** Units for the time before a date, in seconds. */
export enum CoreRemindersUnits {
  MINUTE = CoreConstants.SECONDS_MINUTE,
  HOUR = CoreConstants.SECONDS_HOUR,
  DAY = CoreConstants.SECONDS_DAY,
  WEEK = CoreConstants.SECONDS_WEEK,
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** The default of a site has changed. `time` is the new one, in seconds. */
    [DEFAULT_NOTIFICATION_TIME_CHANGED]: CoreEventSiteData & { time: number };
  }
}
