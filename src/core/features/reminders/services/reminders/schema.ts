import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { REMINDERS_TABLE_NAME } from '../../constants';
import { importCalendarReminders } from './calendar-import';

/** Stays when the user deletes the data of a site: the reminders are nowhere else. */
export const REMINDERS_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreRemindersService',
  version: 1,
  tables: [{
    name: REMINDERS_TABLE_NAME,
    columns: [
      { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true }, // a new reminder never meets the notification of an old one
      { name: 'component', type: 'TEXT', notNull: true },
      { name: 'instanceId', type: 'INTEGER', notNull: true },
      { name: 'type', type: 'TEXT', notNull: true },
      { name: 'time', type: 'INTEGER', notNull: true },
      { name: 'timebefore', type: 'INTEGER', notNull: true },
      { name: 'title', type: 'TEXT', notNull: true },
      { name: 'url', type: 'TEXT' },
    ],
    uniqueKeys: [['component', 'instanceId', 'type', 'timebefore']],
  }],
  install: importCalendarReminders,
};
