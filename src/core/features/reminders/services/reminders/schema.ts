import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { REMINDERS_TABLE_NAME } from '../../constants';
import { importCalendarReminders } from './calendar-import';

/** This table is not emptied when the user deletes the data of a site, as the reminders are only stored here. */
export const REMINDERS_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreRemindersService',
  version: 1,
  tables: [
    {
      name: REMINDERS_TABLE_NAME,
      columns: [
        // `autoIncrement` never uses an id again, so that a new reminder doesn't get the notification of an old one
        { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true },
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'instanceId', type: 'INTEGER', notNull: true },
        { name: 'type', type: 'TEXT', notNull: true },
        { name: 'time', type: 'INTEGER', notNull: true },
        { name: 'timebefore', type: 'INTEGER', notNull: true },
        { name: 'title', type: 'TEXT', notNull: true },
        { name: 'url', type: 'TEXT' },
      ],
      uniqueKeys: [['component', 'instanceId', 'type', 'timebefore']],
    },
  ],
  install: importCalendarReminders,
};
