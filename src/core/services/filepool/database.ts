import type { CoreAppSchema, CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreFilepoolComponentLink } from './types';

export const FILES_TABLE_NAME = 'filepool_files';
export const LINKS_TABLE_NAME = 'filepool_links';
export const PACKAGES_TABLE_NAME = 'filepool_packages';
export const QUEUE_TABLE_NAME = 'filepool_queue';

/** The list of files to download, one for all sites. */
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

/** What a site's files on the device are, who uses them, and how far packages are. */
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
        { name: 'componentId', type: 'INTEGER' }, // texts that are no numbers stay texts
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

/** A file of a site that is on the device. */
export interface CoreFilepoolFileEntry {
  fileId: string;
  /** Where it came from, without anything secret. */
  url: string;
  revision?: number;
  /** In seconds. */
  timemodified?: number;
  /** 1 when it should be fetched again. */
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

/** The state of everything that one component instance needs offline. */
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
  /** Higher comes first. */
  priority: number;
  url: string;
  revision?: number;
  timemodified?: number;
  isexternalfile?: number;
  repositorytype?: string;
  /** Where to write it; absent for the pool's own folder. */
  path?: string;
  /** JSON of the component links. */
  links?: string;
}

export interface CoreFilepoolQueueEntry extends CoreFilepoolQueueDBRecord {
  linksUnserialized: CoreFilepoolComponentLink[];
}
