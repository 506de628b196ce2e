/*
 * Names the five tables that hold H5P libraries and contents on the device, and describes them
 * twice: as row types for the code that reads them, and as the schema from which the tables are
 * made. Rows refer to one another by number, such as `mainlibraryid` for the library that plays a
 * content. TypeScript doesn't compare the row types with the columns, so a change to one has to be
 * made in the other too.
 */
import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const CORE_H5P_LIBRARIES_TABLE = 'core_h5p_libraries';
export const CORE_H5P_LIBRARY_DEPENDENCIES_TABLE = 'core_h5p_library_dependencies';
export const CORE_H5P_CONTENTS_TABLE = 'core_h5p_contents';
export const CORE_H5P_CONTENT_LIBRARIES_TABLE = 'core_h5p_content_libraries';
export const CORE_H5P_CACHED_ASSETS_TABLE = 'core_h5p_cached_assets';

/** A version of a library. Its lists are texts with commas; `semantics`, `addto` and `metadatasettings` are JSON. */
export interface CoreH5PLibraryDBRecord {
  id: number;
  machinename: string;
  title: string;
  majorversion: number;
  minorversion: number;
  patchversion: number;
  /**
   * This flag and `fullscreen` are numbers here, although the data of a package may also have them
   * as booleans.
   */
  runnable: number;
  fullscreen: number;
  embedtypes: string;
  preloadedjs: string | null;
  preloadedcss: string | null;
  droplibrarycss: string | null;
  semantics: string | null;
  addto: string | null;
  metadatasettings: string | null;
}

/**
 * One row links two libraries: `libraryid` is the one that needs, `requiredlibraryid` the one that
 * is needed. The schema declares no foreign key, so deleting a library doesn't by itself remove
 * its links.
 */
export interface CoreH5PLibraryDependencyDBRecord {
  id: number;
  libraryid: number;
  requiredlibraryid: number;
  dependencytype: string;
}

export interface CoreH5PContentDBRecord {
  id: number;
  jsoncontent: string;
  mainlibraryid: number;
  foldername: string;
  fileurl: string;
  /** The parameters as they are played. */
  filtered: string | null;
  timecreated: number;
  timemodified: number;
}

export interface CoreH5PCachedAssetDBRecord {
  /**
   * Not declared as unique: several rows can share a hash, each with another `libraryid`.
   */
  id: number;
  hash: string;
  libraryid: number;
  foldername: string;
}

/** A number that was used once must not come again: rows of other tables may still name it. */
const id = { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true } as const;
/**
 * `as const` keeps the type as the literal 'INTEGER'. Without it, TypeScript would widen it to
 * `string`.
 */
const integer = (name: string) => ({ name, type: 'INTEGER' }) as const;
const text = (name: string) => ({ name, type: 'TEXT' }) as const;

export const CORE_H5P_SCHEMA: CoreSiteSchema = {
  name: 'CoreH5PProvider',
  version: 1,
  canBeCleared: [
    CORE_H5P_CONTENTS_TABLE,
    CORE_H5P_LIBRARIES_TABLE,
    CORE_H5P_LIBRARY_DEPENDENCIES_TABLE,
    CORE_H5P_CONTENT_LIBRARIES_TABLE,
    CORE_H5P_CACHED_ASSETS_TABLE,
  ],
  tables: [
    {
      name: CORE_H5P_LIBRARIES_TABLE,
      columns: [
        id,
        text('machinename'),
        text('title'),
        integer('majorversion'),
        integer('minorversion'),
        integer('patchversion'),
        integer('runnable'),
        integer('fullscreen'),
        text('embedtypes'),
        text('preloadedjs'),
        text('preloadedcss'),
        text('droplibrarycss'),
        text('semantics'),
        text('addto'),
        text('metadatasettings'),
      ],
    },
    {
      name: CORE_H5P_LIBRARY_DEPENDENCIES_TABLE,
      columns: [id, integer('libraryid'), integer('requiredlibraryid'), text('dependencytype')],
    },
    {
      name: CORE_H5P_CONTENTS_TABLE,
      columns: [
        id,
        text('jsoncontent'),
        integer('mainlibraryid'),
        text('foldername'),
        text('fileurl'),
        text('filtered'),
        integer('timecreated'),
        integer('timemodified'),
      ],
    },
    {
      name: CORE_H5P_CONTENT_LIBRARIES_TABLE,
      columns: [
        id,
        integer('h5pid'),
        integer('libraryid'),
        text('dependencytype'),
        integer('dropcss'),
        integer('weight'),
      ],
    },
    { name: CORE_H5P_CACHED_ASSETS_TABLE, columns: [id, text('hash'), integer('libraryid'), text('foldername')] },
  ],
};
