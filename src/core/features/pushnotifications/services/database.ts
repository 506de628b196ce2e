import type { CoreAppSchema, CoreSiteSchema } from '@/core/classes/database/schema';

export const BADGE_TABLE = 'addon_pushnotifications_badge';
export const PENDING_UNREGISTER_TABLE = 'addon_pushnotifications_pending_unregister';
export const REGISTERED_DEVICES_TABLE = 'addon_pushnotifications_registered_devices_2';

/** The number of things that the user has not seen yet. */
export interface CorePushNotificationsBadgeDBRecord {
  siteid: string;
  /** Name of a counter, or `SITE_COUNTER`. */
  addon: string;
  number: number;
}

/** An account that was deleted from the device, when its site could not be told to stop sending notifications. */
export interface CorePushNotificationsPendingUnregisterDBRecord {
  siteid: string;
  siteurl: string;
  /** Empty, as the token is in the secure storage. Earlier versions have stored it here. */
  token: string;
  /** The information about the site, as JSON. */
  info: string;
}

/** The data about the device that a site has. */
export interface CorePushNotificationsDeviceData {
  appid: string;
  /** The manufacturer. */
  name: string;
  model: string;
  platform: string;
  version: string;
  /** The id of the device at the push service. */
  pushid: string;
  uuid: string;
  /** The key with which the site can encrypt notifications. */
  publickey?: string;
}

export const PUSH_NOTIFICATIONS_APP_SCHEMA: CoreAppSchema = {
  name: 'CorePushNotificationsProvider',
  version: 1,
  tables: [
    {
      name: BADGE_TABLE,
      columns: [
        { name: 'siteid', type: 'TEXT' },
        { name: 'addon', type: 'TEXT' },
        { name: 'number', type: 'INTEGER' },
      ],
      primaryKeys: ['siteid', 'addon'],
    },
    {
      name: PENDING_UNREGISTER_TABLE,
      columns: [
        { name: 'siteid', type: 'TEXT', primaryKey: true },
        { name: 'siteurl', type: 'TEXT' },
        { name: 'token', type: 'TEXT' },
        { name: 'info', type: 'TEXT' },
      ],
    },
  ],
};

export const PUSH_NOTIFICATIONS_SITE_SCHEMA: CoreSiteSchema = {
  name: 'AddonPushNotificationsProvider',
  version: 2,
  tables: [
    {
      name: REGISTERED_DEVICES_TABLE,
      columns: ['appid', 'uuid', 'name', 'model', 'platform', 'version', 'pushid', 'publickey'].map((name) => ({
        name,
        type: 'TEXT',
      })),
      primaryKeys: ['appid', 'uuid'],
    },
  ],
  async migrate(db, oldVersion) {
    if (oldVersion < 2) await db.migrateTable('addon_pushnotifications_registered_devices', REGISTERED_DEVICES_TABLE);
  },
};
