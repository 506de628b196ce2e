import type { CoreAppSchema } from '@/core/classes/database/schema';

export const SITES_TABLE = 'notification_sites';
export const COMPONENTS_TABLE = 'notification_components';
export const TRIGGERED_TABLE = 'notifications_triggered';

export type CodesTable = typeof SITES_TABLE | typeof COMPONENTS_TABLE;

/** The number that stands for a site or component in the ids of its notifications. */
export interface CodeRecord {
  id: string;
  code: number;
}

export interface TriggeredRecord {
  id: number;
  /** The time, in milliseconds, at which the notification was due. */
  at: number;
}

const codesTable = (name: CodesTable): NonNullable<CoreAppSchema['tables']>[number] => ({
  name,
  columns: [{ name: 'id', type: 'TEXT', primaryKey: true }, { name: 'code', type: 'INTEGER', notNull: true }],
});

export const LOCAL_NOTIFICATIONS_SCHEMA: CoreAppSchema = {
  name: 'CoreLocalNotificationsProvider',
  version: 1,
  tables: [
    codesTable(SITES_TABLE),
    codesTable(COMPONENTS_TABLE),
    {
      name: TRIGGERED_TABLE,
      columns: [{ name: 'id', type: 'INTEGER', primaryKey: true }, { name: 'at', type: 'INTEGER', notNull: true }],
    },
  ],
};
