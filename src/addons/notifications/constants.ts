import type { CoreEventSiteData } from '@/core/singletons/events';

/** Name of the tab with the notifications, and of their preferences. */
export const ADDON_NOTIFICATIONS_PAGE_NAME = 'notifications';
export const ADDON_NOTIFICATIONS_FEATURE_NAME = 'CoreMainMenuDelegate_AddonNotifications';
export const ADDON_NOTIFICATIONS_LIST_LIMIT = 20;

/** One notification was read, or with no id all of them. */
export const ADDON_NOTIFICATIONS_READ_CHANGED_EVENT = 'addon_notifications_read_changed_event';
/** It is time to look for new ones. */
export const ADDON_NOTIFICATIONS_READ_CRON_EVENT = 'addon_notifications_read_cron_event';

export enum AddonNotificationsReadFilter {
  UNREAD = 0,
  READ = 1,
  BOTH = 2,
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** `time` in seconds. */
    [ADDON_NOTIFICATIONS_READ_CHANGED_EVENT]: CoreEventSiteData & { id?: number; time: number };
    [ADDON_NOTIFICATIONS_READ_CRON_EVENT]: CoreEventSiteData;
  }
}
