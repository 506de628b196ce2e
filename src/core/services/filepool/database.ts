import type { CoreAppSchema, CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreFilepoolComponentLink } from './types';

export const FILES_TABLE_NAME = 'filepool_files';
export const LINKS_TABLE_NAME = 'filepool_links';
export const PACKAGES_TABLE_NAME = 'filepool_packages';
export const QUEUE_TABLE_NAME = 'filepool_queue';

/** The queue of files to download. All sites share it. */
export const FILEPOOL_APP_SCHEMA: CoreAppSchema = {
  name: 'CoreFilepoolProvider',
  version: 1,
  tables: [
    {
      name: QUEUE_TABLE_NAME,
      columns: [
        { name: 'siteId', type: 'TEXT', notNull: true },
        { name: 'fileId', type: 'TEXT', notNull: true },
        { name: 'added', type: 'INTEGER' },
        { name: 'priority', type: 'INTEGER' },
        { name: 'url', type: 'TEXT' },
        { name: 'revision', type: 'INTEGER' },
        { name: 'timemodified', type: 'INTEGER' },
        { name: 'isexternalfile', type: 'INTEGER' },
        { name: 'repositorytype', type: 'TEXT' },
        { name: 'path', type: 'TEXT' },
        { name: 'links', type: 'TEXT' },
      ],
      primaryKeys: ['siteId', 'fileId'],
    },
  ],
};

/** The downloaded files of a site, the components that use them, and the status of packages. */
export const FILEPOOL_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreFilepoolProvider',
  version: 1,
  tables: [
    {
      name: FILES_TABLE_NAME,
      columns: [
        { name: 'fileId', type: 'TEXT', primaryKey: true, notNull: true },
        { name: 'url', type: 'TEXT', notNull: true },
        { name: 'revision', type: 'INTEGER' },
        { name: 'timemodified', type: 'INTEGER' },
        { name: 'stale', type: 'INTEGER', default: 0 },
        { name: 'downloadTime', type: 'INTEGER' },
        { name: 'isexternalfile', type: 'INTEGER' },
        { name: 'repositorytype', type: 'TEXT' },
        { name: 'path', type: 'TEXT' },
        { name: 'extension', type: 'TEXT' },
      ],
    },
    {
      name: LINKS_TABLE_NAME,
      columns: [
        { name: 'fileId', type: 'TEXT' },
        { name: 'component', type: 'TEXT' },
        // texts that are no numbers are stored as texts
        { name: 'componentId', type: 'INTEGER' },
      ],
      primaryKeys: ['fileId', 'component', 'componentId'],
    },
    {
      name: PACKAGES_TABLE_NAME,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'component', type: 'TEXT' },
        { name: 'componentId', type: 'INTEGER' },
        { name: 'status', type: 'TEXT' },
        { name: 'previous', type: 'TEXT' },
        { name: 'updated', type: 'INTEGER' },
        { name: 'downloadTime', type: 'INTEGER' },
        { name: 'previousDownloadTime', type: 'INTEGER' },
        { name: 'extra', type: 'TEXT' },
      ],
    },
  ],
};

/** A downloaded file of a site. */
export interface CoreFilepoolFileEntry {
  fileId: string;
  /** The original address, without token or access key. */
  url: string;
  revision?: number;
  /** In seconds. */
  timemodified?: number;
  /** 1 when the file has to be downloaded again. */
  stale?: number;
  /** In milliseconds. */
  downloadTime?: number;
  isexternalfile?: number;
  repositorytype?: string;
  path?: string;
  /** Empty when the file has none. */
  extension?: string;
}

/** A use of a file by a component. */
export interface CoreFilepoolLinksRecord {
  fileId: string;
  component: string;
  componentId: string | number;
}

/** The download status of everything that an item needs offline. */
export interface CoreFilepoolPackageEntry {
  id: string;
  component?: string;
  componentId?: string | number;
  status?: string;
  previous?: string;
  /** In milliseconds. */
  updated?: number;
  /** When the last download started, in seconds. */
  downloadTime?: number;
  previousDownloadTime?: number;
  extra?: string;
}

/** A file to download. */
export interface CoreFilepoolQueueDBRecord {
  siteId: string;
  fileId: string;
  /** In milliseconds. */
  added: number;
  /** Files with a higher number come first. */
  priority: number;
  url: string;
  revision?: number;
  timemodified?: number;
  isexternalfile?: number;
  repositorytype?: string;
  /** The path for the file. Empty for the default path. */
  path?: string;
  /** The components that use the file, as JSON. */
  links?: string;
}

export interface CoreFilepoolQueueEntry extends CoreFilepoolQueueDBRecord {
  linksUnserialized: CoreFilepoolComponentLink[];
}
