/*
 * Keeps the installed libraries of a site and the dependencies between them in two tables of the
 * site's database, and turns rows into the forms that other code works with. Lists of files are
 * stored as text with commas and structured values as JSON, so writing goes through
 * saveLibraryData and reading through the parse methods. Lookups by name and version end in
 * getLibrary, which rejects when nothing matches; getLibraryId turns that into undefined. When a
 * library is installed, saveLibraryData has to run before saveLibraryDependencies, because it
 * provides the library id and clears the old dependency rows.
 */
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import {
  CORE_H5P_LIBRARIES_TABLE as LIBRARIES,
  CORE_H5P_LIBRARY_DEPENDENCIES_TABLE as DEPENDENCIES,
  type CoreH5PLibraryDBRecord,
  type CoreH5PLibraryDependencyDBRecord,
} from '../services/database';
import type { CoreH5PAddTo, CoreH5PLibraryData, CoreH5PLibraryName, CoreH5PSemantics } from '../types';
import { CoreH5PDamagedError } from './damaged-error';
import { libraryToString } from './names';

/** A row with its JSON read. */
export type CoreH5PLibraryRecord = Omit<CoreH5PLibraryDBRecord, 'semantics' | 'addto' | 'metadatasettings'> & {
  /**
   * Null when the column holds no text. A library saved without semantics has the text "[]" and so
   * gives an empty array here, not null.
   */
  semantics: CoreH5PSemantics[] | null;
  addto: CoreH5PAddTo | null;
  metadatasettings: Record<string, unknown> | null;
};

/** An installed library as contents see it, with what it needs. */
export interface CoreH5PLoadedLibrary extends CoreH5PLibraryName {
  libraryId: number;
  title: string;
  patchVersion: number;
  runnable: number;
  fullscreen: number;
  embedTypes: string;
  /**
   * The file lists keep the stored form, "a.js,b.js", and are undefined instead of an empty string
   * when there is nothing in them.
   */
  preloadedJs?: string;
  preloadedCss?: string;
  dropLibraryCss?: string;
  semantics?: CoreH5PSemantics[];
  preloadedDependencies: CoreH5PLibraryName[];
  dynamicDependencies: CoreH5PLibraryName[];
  editorDependencies: CoreH5PLibraryName[];
}

/**
 * Unlike in a loaded library, the file lists are handed over just as the row has them, so an empty
 * list can be an empty string or null here.
 */
export interface CoreH5PLibraryAddon extends CoreH5PLibraryName {
  libraryId: number;
  patchVersion: number;
  addTo: CoreH5PAddTo | null;
  preloadedJs: string | null;
  preloadedCss: string | null;
}

/**
 * These words are stored as they are in the dependencytype column, and loadLibrary compares
 * against them. Renaming one would orphan the rows that are already stored.
 */
export type CoreH5PDependencyType = 'preloaded' | 'dynamic' | 'editor';
/**
 * The fields of a library that are arrays of objects in its data but a single text in the table.
 */
type ListName = 'preloadedJs' | 'preloadedCss' | 'dropLibraryCss';

/**
 * Null and the empty text both give null without reaching the JSON parser, as neither is valid
 * JSON.
 */
const parse = <T>(text: string | null): T | null => (text ? CoreTextUtils.parseJSON<T | null>(text, null) : null);

/** The libraries that the packages of a site have brought. */
export class CoreH5PLibraryRecords {
  /** Whether any library is installed. */
  async hasLibraries(siteId?: string): Promise<boolean> {
    return (await (await this.getDb(siteId)).countRecords(LIBRARIES)) > 0;
  }

  /**
   * Sorts by major, then minor, then patch version and takes the first row, so 1.10.0 comes before
   * 1.9.5. Rejects when no version of the library is installed.
   */
  async getLatestLibraryVersion(machineName: string, siteId?: string): Promise<CoreH5PLibraryRecord> {
    const db = await this.getDb(siteId);
    const [newest] = await db.getRecordsSql<CoreH5PLibraryDBRecord>(
      `SELECT * FROM ${LIBRARIES} WHERE machinename = ? ORDER BY majorversion DESC, minorversion DESC, patchversion DESC`,
      [machineName],
    );
    if (!newest) throw new CoreError(`Missing required library: ${machineName}`);
    return this.parseLibDBData(newest);
  }

  /**
   * The patch version is not part of the search: asking for 1.4 finds 1.4.2 as well as 1.4.7, and
   * the caller has to read patchversion to tell which one it got.
   */
  async getLibrary(
    machineName: string,
    majorVersion: number,
    minorVersion: number,
    siteId?: string,
  ): Promise<CoreH5PLibraryRecord> {
    const db = await this.getDb(siteId);
    const [library] = await db.getRecords<CoreH5PLibraryDBRecord>(LIBRARIES, {
      machinename: machineName,
      majorversion: majorVersion,
      minorversion: minorVersion,
    });
    // Callers rely on this rejection: getLibraryId takes it as "not installed", and
    // isPatchedLibrary passes it on.
    if (!library) throw new CoreError('Libary not found.');
    return this.parseLibDBData(library);
  }

  getLibraryByData(
    { machineName, majorVersion, minorVersion }: CoreH5PLibraryName,
    siteId?: string,
  ): Promise<CoreH5PLibraryRecord> {
    return this.getLibrary(machineName, majorVersion, minorVersion, siteId);
  }

  async getLibraryById(id: number, siteId?: string): Promise<CoreH5PLibraryRecord> {
    return this.parseLibDBData(await (await this.getDb(siteId)).getRecord<CoreH5PLibraryDBRecord>(LIBRARIES, { id }));
  }

  async getLibraryId(
    machineName: string,
    majorVersion: number,
    minorVersion: number,
    siteId?: string,
  ): Promise<number | undefined> {
    // Each rejection becomes undefined, so a failing database looks the same as a library that
    // isn't installed.
    return this.getLibrary(machineName, majorVersion, minorVersion, siteId).then(
      ({ id }) => id,
      () => undefined,
    );
  }

  getLibraryIdByData(
    { machineName, majorVersion, minorVersion }: CoreH5PLibraryName,
    siteId?: string,
  ): Promise<number | undefined> {
    return this.getLibraryId(machineName, majorVersion, minorVersion, siteId);
  }

  /** Whether the data are of a newer patch than what is installed. */
  async isPatchedLibrary(
    library: CoreH5PLibraryData,
    installed?: CoreH5PLibraryRecord,
    siteId?: string,
  ): Promise<boolean> {
    // Compares patch numbers only, so an installed record that is passed in must be of the same
    // major and minor version. With 1.4.7 in the data, an installed 1.4.5 gives true and an
    // installed 1.4.7 gives false. Without a record it is looked up, and the call rejects if there
    // is none.
    return library.patchVersion > (installed ?? (await this.getLibraryByData(library, siteId))).patchversion;
  }

  async loadLibrary(
    machineName: string,
    majorVersion: number,
    minorVersion: number,
    siteId?: string,
  ): Promise<CoreH5PLoadedLibrary> {
    const library = await this.getLibrary(machineName, majorVersion, minorVersion, siteId);
    const db = await this.getDb(siteId);
    // One query fetches the dependencies of all types. The inner join leaves out rows whose
    // required library is no longer in the table, and the order by id keeps the lists the same
    // from call to call.
    const needed = await db.getRecordsSql<CoreH5PLibraryName & { type: CoreH5PDependencyType }>(
      `SELECT hl.machinename AS machineName, hl.majorversion AS majorVersion, hl.minorversion AS minorVersion, hll.dependencytype AS type
       FROM ${DEPENDENCIES} hll JOIN ${LIBRARIES} hl ON hll.requiredlibraryid = hl.id WHERE hll.libraryid = ? ORDER BY hl.id ASC`,
      [library.id],
    );
    // Picks the rows of one type and copies just the name and version, so that the type column
    // doesn't end up in the result.
    const ofType = (wanted: CoreH5PDependencyType): CoreH5PLibraryName[] =>
      needed
        .filter(({ type }) => type === wanted)
        .map(({ machineName: name, majorVersion: major, minorVersion: minor }) => ({
          machineName: name,
          majorVersion: major,
          minorVersion: minor,
        }));
    return {
      libraryId: library.id,
      title: library.title,
      machineName,
      majorVersion,
      minorVersion,
      patchVersion: library.patchversion,
      runnable: library.runnable,
      fullscreen: library.fullscreen,
      embedTypes: library.embedtypes,
      preloadedJs: library.preloadedjs || undefined,
      preloadedCss: library.preloadedcss || undefined,
      dropLibraryCss: library.droplibrarycss || undefined,
      semantics: library.semantics ?? undefined,
      preloadedDependencies: ofType('preloaded'),
      dynamicDependencies: ofType('dynamic'),
      editorDependencies: ofType('editor'),
    };
  }

  /** Libraries that join contents by themselves: of each, the newest version. */
  async loadAddons(siteId?: string): Promise<CoreH5PLibraryAddon[]> {
    const db = await this.getDb(siteId);
    // Joins each library with higher versions of the same name and keeps it only if there are
    // none. With 1.2 and 1.3 installed, 1.2 finds 1.3 and drops out, while 1.3 finds nothing and
    // stays. The newer version counts even if it has no addto itself, so it then hides an older
    // add-on.
    const rows = await db.getRecordsSql<CoreH5PLibraryDBRecord>(
      `SELECT l1.* FROM ${LIBRARIES} l1 LEFT JOIN ${LIBRARIES} l2 ON l1.machinename = l2.machinename AND (l1.majorversion < l2.majorversion
       OR (l1.majorversion = l2.majorversion AND l1.minorversion < l2.minorversion)) WHERE l1.addto IS NOT NULL AND l2.machinename IS NULL`,
    );
    return rows.map((row) => this.parseLibAddonData(row));
  }

  /** Stores a library, in the place of what has its id. */
  async saveLibraryData(library: CoreH5PLibraryData, siteId?: string): Promise<void> {
    const { libraryId, metadataSettings } = library;
    const db = await this.getDb(siteId);
    // Flags become 1 or 0 and missing lists become empty texts. A missing addTo has to be stored
    // as null, because loadAddons recognises add-ons by that column not being null. Metadata
    // settings that are a text already are stored unchanged, so they don't get encoded twice.
    const id = await db.insertRecord(LIBRARIES, {
      id: libraryId,
      machinename: library.machineName,
      title: library.title,
      majorversion: library.majorVersion,
      minorversion: library.minorVersion,
      patchversion: library.patchVersion,
      runnable: library.runnable ? 1 : 0,
      fullscreen: library.fullscreen ? 1 : 0,
      embedtypes: library.embedTypes?.join(', ') ?? '',
      preloadedjs: this.libraryParameterValuesToCsv(library, 'preloadedJs'),
      preloadedcss: this.libraryParameterValuesToCsv(library, 'preloadedCss'),
      droplibrarycss: this.libraryParameterValuesToCsv(library, 'dropLibraryCss', 'machineName'),
      semantics: JSON.stringify(library.semantics ?? []),
      addto: library.addTo ? JSON.stringify(library.addTo) : null,
      metadatasettings:
        (typeof metadataSettings === 'object' ? JSON.stringify(metadataSettings) : metadataSettings) ?? null,
    });
    // An update drops the old dependencies, since saveLibraryDependencies only adds rows and would
    // otherwise leave both sets. A new library gets its id written into the object that the caller
    // passed, where saveLibraryDependencies reads it.
    if (libraryId) await this.deleteLibraryDependencies(libraryId, siteId);
    else library.libraryId = id;
  }

  /**
   * Needs library.libraryId, so the library must be saved first. It can be called once for each
   * type of dependency, as it deletes nothing.
   */
  async saveLibraryDependencies(
    library: CoreH5PLibraryData,
    dependencies: CoreH5PLibraryName[],
    dependencytype: CoreH5PDependencyType,
    siteId?: string,
  ): Promise<void> {
    const db = await this.getDb(siteId);
    // The dependencies are handled side by side. One that is missing rejects the whole call,
    // though rows of the others may have been stored by then.
    await Promise.all(
      dependencies.map(async (dependency) => {
        // Rows refer to ids of this database and not to names, so whatever is needed must be
        // installed before the library that needs it.
        const requiredlibraryid = await this.getLibraryIdByData(dependency, siteId);
        if (!requiredlibraryid) throw missingDependency(libraryToString(library), libraryToString(dependency));
        await db.insertRecord<Partial<CoreH5PLibraryDependencyDBRecord>>(DEPENDENCIES, {
          libraryid: library.libraryId,
          requiredlibraryid,
          dependencytype,
        });
      }),
    );
  }

  async deleteLibraryDependencies(libraryid: number, siteId?: string): Promise<void> {
    await (await this.getDb(siteId)).deleteRecords(DEPENDENCIES, { libraryid });
  }

  async deleteLibrary(id: number, siteId?: string): Promise<void> {
    await (await this.getDb(siteId)).deleteRecords(LIBRARIES, { id });
  }

  /** The values of a list with commas between them. */
  libraryParameterValuesToCsv(library: Pick<CoreH5PLibraryData, ListName>, key: ListName, valueKey = 'path'): string {
    // With the paths "a.js" and "b.js" the result is "a.js,b.js". The dropLibraryCss list holds
    // names instead of paths, which is why its caller passes another valueKey. A missing list
    // gives an empty text.
    const entries = library[key] as Record<string, string>[] | undefined;
    return entries?.map((entry) => entry[valueKey]).join(',') ?? '';
  }

  parseLibDBData(row: CoreH5PLibraryDBRecord): CoreH5PLibraryRecord {
    return {
      ...row,
      semantics: parse(row.semantics),
      addto: parse(row.addto),
      metadatasettings: parse(row.metadatasettings),
    };
  }

  /**
   * Changes the column names to those used outside the database. Only addto is parsed, as add-ons
   * are chosen by it; semantics stay out of the result.
   */
  parseLibAddonData(row: CoreH5PLibraryDBRecord): CoreH5PLibraryAddon {
    return {
      libraryId: row.id,
      machineName: row.machinename,
      majorVersion: row.majorversion,
      minorVersion: row.minorversion,
      patchVersion: row.patchversion,
      addTo: parse(row.addto),
      preloadedJs: row.preloadedjs,
      preloadedCss: row.preloadedcss,
    };
  }

  protected getDb(siteId?: string): Promise<SQLiteDB> {
    return CoreSites.getSiteDb(siteId);
  }
}

/** @param lib What needs the other library. */
export function missingDependency(lib: string, dep: string): CoreError {
  // Only builds the error and leaves throwing it to the caller.
  return new CoreH5PDamagedError(Translate.instant('core.h5p.missingdependency', { $a: { lib, dep } }));
}
