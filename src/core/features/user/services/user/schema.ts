import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const USERS_TABLE_NAME = 'users';
export const PREFERENCES_TABLE_NAME = 'user_preferences';

/** A user whose name and picture are stored on the device. */
export interface CoreUserDBRecord {
  id: number;
  fullname: string;
  profileimageurl?: string | null;
}

/** A preference. It has to be sent as long as its two values differ, or the value on the site isn't known. */
export interface CoreUserPreferenceDBRecord {
  name: string;
  value: string;
  /** The last known value on the site. */
  onlinevalue: string | null;
  /** Values that were sent without an answer, as JSON. The site may have one of them. Null when there are none. */
  sent?: string | null;
}

export const USER_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreUserProvider',
  version: 1,
  canBeCleared: [USERS_TABLE_NAME],
  tables: [
    {
      name: USERS_TABLE_NAME,
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true },
        { name: 'fullname', type: 'TEXT' },
        { name: 'profileimageurl', type: 'TEXT' },
      ],
    },
  ],
};

/**
 * The table isn't `unsent`: it also keeps what the site has. A choice that a site refuses stays there for good, and would
 * otherwise hold up each logout.
 */
export const USER_OFFLINE_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreUserOfflineProvider',
  version: 2,
  tables: [
    {
      name: PREFERENCES_TABLE_NAME,
      columns: [
        { name: 'name', type: 'TEXT', primaryKey: true, notNull: true },
        { name: 'value', type: 'TEXT' },
        { name: 'onlinevalue', type: 'TEXT' },
        { name: 'sent', type: 'TEXT' },
      ],
    },
  ],
};
