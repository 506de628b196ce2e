import type { CoreAppSchema, CoreSiteSchema, SQLiteDBTableSchema } from '@/core/classes/database/schema';

export const SITES_TABLE_NAME = 'sites';

/** A stored account. */
export interface CoreSiteDBRecord {
  id: string;
  /** The address with which the user has logged in. */
  siteUrl: string;
  /** Empty, as the tokens are in the secure storage. Earlier versions have stored them here. */
  token: string;
  privateToken: string;
  /** JSON text of the site's information. */
  info?: string | null;
  /** JSON text of the site's settings. */
  config?: string | null;
  /** 1 when the user has to log in again. */
  loggedOut: number;
  /** Id of the identity provider with which the user has logged in. */
  oauthId?: number | null;
}

export const SITES_APP_SCHEMA: CoreAppSchema = {
  name: 'CoreSitesProvider',
  version: 1,
  tables: [
    {
      name: SITES_TABLE_NAME,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'siteUrl', type: 'TEXT', notNull: true },
        { name: 'token', type: 'TEXT' },
        { name: 'privateToken', type: 'TEXT' },
        { name: 'info', type: 'TEXT' },
        { name: 'config', type: 'TEXT' },
        { name: 'loggedOut', type: 'INTEGER' },
        { name: 'oauthId', type: 'INTEGER' },
      ],
    },
  ],
};

/** The version of a schema that was applied to a site's database. */
export interface CoreSiteSchemaVersionRecord {
  name: string;
  version: number;
}

export const SCHEMA_VERSIONS_TABLE: SQLiteDBTableSchema = {
  name: 'schema_versions',
  columns: [
    { name: 'name', type: 'TEXT', primaryKey: true },
    { name: 'version', type: 'INTEGER' },
  ],
};

export const WS_CACHE_TABLE_NAME = 'wscache';
export const CONFIG_TABLE_NAME = 'site_config';
export const LAST_VIEWED_TABLE_NAME = 'last_viewed';

/** The tables that each site object uses itself. */
export const SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreSitesProvider',
  version: 1,
  canBeCleared: [WS_CACHE_TABLE_NAME],
  // Answers are often made old by their key. Without an index, that would have to read thousands of them each time.
  install: async (db) => {
    await db.execute(`CREATE INDEX IF NOT EXISTS wscache_key ON ${WS_CACHE_TABLE_NAME} (key)`);
    await db.execute(`CREATE INDEX IF NOT EXISTS wscache_component ON ${WS_CACHE_TABLE_NAME} (component, componentId)`);
  },
  tables: [
    {
      name: WS_CACHE_TABLE_NAME,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'data', type: 'TEXT' },
        { name: 'key', type: 'TEXT' },
        { name: 'expirationTime', type: 'INTEGER' },
        { name: 'component', type: 'TEXT' },
        { name: 'componentId', type: 'TEXT' },
      ],
    },
    {
      name: CONFIG_TABLE_NAME,
      columns: [{ name: 'name', type: 'TEXT', primaryKey: true }, { name: 'value' }],
    },
    {
      name: LAST_VIEWED_TABLE_NAME,
      columns: [
        { name: 'component', type: 'TEXT' },
        { name: 'id', type: 'INTEGER' },
        { name: 'value', type: 'TEXT' },
        { name: 'data', type: 'TEXT' },
        { name: 'timeaccess', type: 'INTEGER' },
      ],
      primaryKeys: ['component', 'id'],
    },
  ],
};
