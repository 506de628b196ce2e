import type { CoreAppSchema } from '@/core/classes/database/schema';

export const SITES_TABLE = 'notification_sites';
export const COMPONENTS_TABLE = 'notification_components';
export const TRIGGERED_TABLE = 'notifications_triggered';

export type CodesTable = typeof SITES_TABLE | typeof COMPONENTS_TABLE;

/** The number of a site or component. It is a part of the ids of notifications. */
export interface CodeRecord {
  id: string;
  code: number;
}

export interface TriggeredRecord {
  id: number;
  /** The time for which the notification was scheduled, in milliseconds. */
  at: number;
}

const codesTable = (name: CodesTable): NonNullable<CoreAppSchema['tables']>[number] => ({
  name,
  columns: [
    { name: 'id', type: 'TEXT', primaryKey: true },
    { name: 'code', type: 'INTEGER', notNull: true },
  ],
});

export const LOCAL_NOTIFICATIONS_SCHEMA: CoreAppSchema = {
  name: 'CoreLocalNotificationsProvider',
  version: 1,
  tables: [
    codesTable(SITES_TABLE),
    codesTable(COMPONENTS_TABLE),
    {
      name: TRIGGERED_TABLE,
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true },
        { name: 'at', type: 'INTEGER', notNull: true },
      ],
    },
  ],
};
