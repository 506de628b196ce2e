import type { CoreAppSchema, CoreSiteSchema } from '@/core/classes/database/schema';

export const BADGE_TABLE = 'addon_pushnotifications_badge';
export const PENDING_UNREGISTER_TABLE = 'addon_pushnotifications_pending_unregister';
export const REGISTERED_DEVICES_TABLE = 'addon_pushnotifications_registered_devices_2';

/** How much there is that the user has not seen. */
export interface CorePushNotificationsBadgeDBRecord {
  siteid: string;
  /** Name of a counter, or `SITE_COUNTER`. */
  addon: string;
  number: number;
}

/** An account that has left the device while its site could not be told. */
export interface CorePushNotificationsPendingUnregisterDBRecord {
  siteid: string;
  siteurl: string;
  /** Empty: it is in the secure storage. Earlier versions kept it here. */
  token: string;
  /** The information about the site, as JSON. */
  info: string;
}

/** What a site knows of the device. */
export interface CorePushNotificationsDeviceData {
  appid: string;
  /** The manufacturer. */
  name: string;
  model: string;
  platform: string;
  version: string;
  /** Where the push service finds the device. */
  pushid: string;
  uuid: string;
  /** With which the site can encrypt what it pushes. */
  publickey?: string;
}

export const PUSH_NOTIFICATIONS_APP_SCHEMA: CoreAppSchema = {
  name: 'CorePushNotificationsProvider',
  version: 1,
  tables: [
    {
      name: BADGE_TABLE,
      columns: [{ name: 'siteid', type: 'TEXT' }, { name: 'addon', type: 'TEXT' }, { name: 'number', type: 'INTEGER' }],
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
  tables: [{
    name: REGISTERED_DEVICES_TABLE,
    columns: ['appid', 'uuid', 'name', 'model', 'platform', 'version', 'pushid', 'publickey'].map((name) => ({ name, type: 'TEXT' })),
    primaryKeys: ['appid', 'uuid'],
  }],
  async migrate(db, oldVersion) {
    if (oldVersion < 2) await db.migrateTable('addon_pushnotifications_registered_devices', REGISTERED_DEVICES_TABLE);
  },
};
