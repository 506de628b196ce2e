import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema, SQLiteDBColumnSchema } from '@/core/classes/database/schema';

export const ADDON_CALENDAR_EVENTS_TABLE = 'addon_calendar_events_3';
export const ADDON_CALENDAR_OFFLINE_EVENTS_TABLE = 'addon_calendar_offline_events';
export const ADDON_CALENDAR_DELETED_EVENTS_TABLE = 'addon_calendar_deleted_offline_events';

/** An event that the device has seen. Records are JSON text, flags are 1 or 0. */
export interface AddonCalendarEventDBRecord {
  id: number;
  name: string;
  description?: string | null;
  eventtype: string;
  courseid?: number | null;
  timestart: number;
  timeduration: number;
  categoryid?: number | null;
  groupid?: number | null;
  userid?: number | null;
  instance?: number | null;
  modulename?: string | null;
  timemodified: number;
  repeatid?: number | null;
  visible: number;
  uuid?: string | null;
  sequence?: number | null;
  subscriptionid?: number | null;
  location?: string | null;
  eventcount?: number | null;
  timesort?: number | null;
  category?: string | null;
  course?: string | null;
  subscription?: string | null;
  canedit?: number | null;
  candelete?: number | null;
  deleteurl?: string | null;
  editurl?: string | null;
  viewurl?: string | null;
  isactionevent?: number | null;
  url?: string | null;
  islastday?: number | null;
  popupname?: string | null;
  mindaytimestamp?: number | null;
  maxdaytimestamp?: number | null;
  draggable?: number | null;
  /** When the site has got it from here last, by its clock. */
  timesaved?: number | null;
}

/** An event that was made or changed here, and that the site doesn't have so yet. */
export interface AddonCalendarOfflineEvent extends RowWithSent {
  /** Negative for new ones. */
  id: number;
  name: string;
  timestart: number;
  eventtype: string;
  categoryid?: number | null;
  courseid?: number | null;
  groupcourseid?: number | null;
  groupid?: number | null;
  description?: string | null;
  location?: string | null;
  duration?: number | null;
  timedurationuntil?: number | null;
  timedurationminutes?: number | null;
  repeat?: number | null;
  repeats?: number | null;
  repeatid?: number | null;
  repeateditall?: number | null;
  /** In milliseconds. */
  timecreated: number;
  userid: number;
  /** JSON of older changes of the event, oldest first. They have to arrive before this one. */
  earlier?: string | null;
  /** JSON of when all known events of the series begin after a change of all, by id. The site may have made it already. */
  starts?: string | null;
}

/** The wish to delete an event. */
export interface AddonCalendarOfflineDeletedEvent {
  id: number;
  name: string;
  /** 1 for the whole series. */
  repeat: number;
  /** In milliseconds. */
  timemodified: number;
}

const TEXTS = [
  'name',
  'description',
  'eventtype',
  'modulename',
  'uuid',
  'location',
  'category',
  'course',
  'subscription',
  'deleteurl',
  'editurl',
  'viewurl',
  'url',
  'popupname',
  'sent',
  'earlier',
  'starts',
];
const column = (name: string): SQLiteDBColumnSchema => ({ name, type: TEXTS.includes(name) ? 'TEXT' : 'INTEGER' });
const columns = (...names: string[]): SQLiteDBColumnSchema[] => [
  { name: 'id', type: 'INTEGER', primaryKey: true },
  ...names.map(column),
];

export const ADDON_CALENDAR_SCHEMA: CoreSiteSchema = {
  name: 'AddonCalendarProvider',
  version: 6,
  canBeCleared: [ADDON_CALENDAR_EVENTS_TABLE],
  tables: [
    {
      name: ADDON_CALENDAR_EVENTS_TABLE,
      columns: [
        ...columns(
          'description',
          'eventtype',
          'courseid',
          'timestart',
          'timeduration',
          'categoryid',
          'groupid',
          'userid',
          'instance',
          'modulename',
          'timemodified',
          'repeatid',
          'visible',
          'uuid',
          'sequence',
          'subscriptionid',
          'location',
          'eventcount',
          'timesort',
          'category',
          'course',
          'subscription',
          'canedit',
          'candelete',
          'deleteurl',
          'editurl',
          'viewurl',
          'isactionevent',
          'url',
          'islastday',
          'popupname',
          'mindaytimestamp',
          'maxdaytimestamp',
          'draggable',
          'timesaved',
        ),
        { name: 'name', type: 'TEXT', notNull: true },
      ],
    },
  ],
  async migrate(_db, oldVersion, siteId) {
    const { migrateDefaultTime } = await import('./calendar/default-time');
    await migrateDefaultTime(siteId, oldVersion < 4);
  },
};

export const ADDON_CALENDAR_OFFLINE_SCHEMA: CoreSiteSchema = {
  name: 'AddonCalendarOfflineProvider',
  version: 3,
  unsent: [ADDON_CALENDAR_OFFLINE_EVENTS_TABLE, ADDON_CALENDAR_DELETED_EVENTS_TABLE],
  tables: [
    {
      name: ADDON_CALENDAR_OFFLINE_EVENTS_TABLE,
      columns: columns(
        'name',
        'timestart',
        'eventtype',
        'categoryid',
        'courseid',
        'groupcourseid',
        'groupid',
        'description',
        'location',
        'duration',
        'timedurationuntil',
        'timedurationminutes',
        'repeat',
        'repeats',
        'repeatid',
        'repeateditall',
        'timecreated',
        'userid',
        'sent',
        'earlier',
        'starts',
      ),
    },
    { name: ADDON_CALENDAR_DELETED_EVENTS_TABLE, columns: columns('name', 'repeat', 'timemodified') },
  ],
};
