import { CoreConstants } from '@/core/constants';
import type { CoreEventSiteData } from '@/core/singletons/events';

export const REMINDERS_TABLE_NAME = 'core_reminders';

/** Lead time of reminders that follow the site's default. */
export const DEFAULT_REMINDER_TIMEBEFORE = -1;
/** Stands for no reminder, as the default of a site and where the user chooses. */
export const REMINDERS_DISABLED = -1;
export const DEFAULT_NOTIFICATION_TIME_SETTING = 'CoreRemindersDefaultNotification';
export const DEFAULT_NOTIFICATION_TIME_CHANGED = 'CoreRemindersDefaultNotificationChangedEvent';

/** Units of lead times, in seconds. */
export enum CoreRemindersUnits {
  MINUTE = CoreConstants.SECONDS_MINUTE,
  HOUR = CoreConstants.SECONDS_HOUR,
  DAY = CoreConstants.SECONDS_DAY,
  WEEK = CoreConstants.SECONDS_WEEK,
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** `time` is the new lead time, in seconds. */
    [DEFAULT_NOTIFICATION_TIME_CHANGED]: CoreEventSiteData & { time: number };
  }
}
