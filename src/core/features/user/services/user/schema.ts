import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const USERS_TABLE_NAME = 'users';
export const PREFERENCES_TABLE_NAME = 'user_preferences';

/** A person whom the app has met. */
export interface CoreUserDBRecord {
  id: number;
  fullname: string;
  profileimageurl?: string | null;
}

/** A preference that has to get to the site while both values differ, or the site's is not known. */
export interface CoreUserPreferenceDBRecord {
  name: string;
  value: string;
  /** What the site was last seen to have. */
  onlinevalue: string | null;
  /** JSON: values that were sent without an answer, so that the site may have one of them. Null when there is no such doubt. */
  sent?: string | null;
}

export const USER_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreUserProvider',
  version: 1,
  canBeCleared: [USERS_TABLE_NAME],
  tables: [{
    name: USERS_TABLE_NAME,
    columns: [
      { name: 'id', type: 'INTEGER', primaryKey: true },
      { name: 'fullname', type: 'TEXT' },
      { name: 'profileimageurl', type: 'TEXT' },
    ],
  }],
};

export const USER_OFFLINE_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreUserOfflineProvider',
  version: 2,
  tables: [{
    name: PREFERENCES_TABLE_NAME,
    columns: [
      { name: 'name', type: 'TEXT', primaryKey: true, notNull: true },
      { name: 'value', type: 'TEXT' },
      { name: 'onlinevalue', type: 'TEXT' },
      { name: 'sent', type: 'TEXT' },
    ],
  }],
};
