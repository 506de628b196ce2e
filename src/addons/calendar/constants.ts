import type { CoreEventSiteData } from '@/core/singletons/events';
import type { AddonCalendarFilter, AddonCalendarSyncedData } from './types';

export const ADDON_CALENDAR_COMPONENT = 'AddonCalendarEvents';
export const ADDON_CALENDAR_PAGE_NAME = 'calendar';
/** Name by which a site switches the calendar off. */
export const ADDON_CALENDAR_FEATURE_NAME = 'CoreMainMenuDelegate_AddonCalendar';
/** Code of the error with which a site answers for an event that it doesn't have. */
export const ADDON_CALENDAR_GONE_CODE = 'invalidrecord';
export const ADDON_CALENDAR_SYNC_INTERVAL = 300000;
/** Under which the changes of a whole site are synced. */
export const ADDON_CALENDAR_SYNC_ID = 'calendar';
/** App setting: the weekday with which weeks begin, from 0 for Sunday, as a site has told last. */
export const ADDON_CALENDAR_STARTING_WEEK_DAY = 'addon_calendar_starting_week_day';

/** Stands for all courses in the list of courses to choose from. */
export const ADDON_CALENDAR_ALL_COURSES = -1;

export enum AddonCalendarEventType {
  SITE = 'site',
  CATEGORY = 'category',
  COURSE = 'course',
  GROUP = 'group',
  USER = 'user',
}

export const AddonCalendarEventIcons: Record<AddonCalendarEventType, string> = {
  site: 'fas-globe',
  category: 'fas-cubes',
  course: 'fas-graduation-cap',
  group: 'fas-users',
  user: 'fas-user',
};

/** How long an event lasts, as its form says it. */
export enum AddonCalendarDuration {
  NONE = 0,
  UNTIL = 1,
  MINUTES = 2,
}

export const ADDON_CALENDAR_NEW_EVENT_EVENT = 'addon_calendar_new_event';
export const ADDON_CALENDAR_NEW_EVENT_DISCARDED_EVENT = 'addon_calendar_new_event_discarded';
export const ADDON_CALENDAR_EDIT_EVENT_EVENT = 'addon_calendar_edit_event';
export const ADDON_CALENDAR_DELETED_EVENT_EVENT = 'addon_calendar_deleted_event';
export const ADDON_CALENDAR_UNDELETED_EVENT_EVENT = 'addon_calendar_undeleted_event';
export const ADDON_CALENDAR_FILTER_CHANGED_EVENT = 'addon_calendar_filter_changed_event';
export const ADDON_CALENDAR_AUTO_SYNCED = 'addon_calendar_autom_synced';
export const ADDON_CALENDAR_MANUAL_SYNCED = 'addon_calendar_manual_synced';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** `oldEventId` is the id before the event was saved: nothing, or that of an event which the site didn't have. */
    [ADDON_CALENDAR_NEW_EVENT_EVENT]: CoreEventSiteData & { eventId: number; oldEventId?: number };
    [ADDON_CALENDAR_NEW_EVENT_DISCARDED_EVENT]: CoreEventSiteData;
    [ADDON_CALENDAR_EDIT_EVENT_EVENT]: CoreEventSiteData & { eventId: number };
    /** `sent` tells whether the site knows. */
    [ADDON_CALENDAR_DELETED_EVENT_EVENT]: CoreEventSiteData & { eventId: number; sent: boolean };
    [ADDON_CALENDAR_UNDELETED_EVENT_EVENT]: CoreEventSiteData & { eventId: number };
    /** For all pages, whatever their site. */
    [ADDON_CALENDAR_FILTER_CHANGED_EVENT]: AddonCalendarFilter;
    [ADDON_CALENDAR_AUTO_SYNCED]: CoreEventSiteData & AddonCalendarSyncedData;
    [ADDON_CALENDAR_MANUAL_SYNCED]: CoreEventSiteData & AddonCalendarSyncedData;
  }
}
