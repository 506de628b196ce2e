import { Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { asyncInstance } from '@/core/classes/async-instance';
import type { CoreAppSchema } from '@/core/classes/database/schema';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreApp } from '@/core/services/app';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePath } from '@/core/singletons/path';

/** The folder in which the device stores files that other apps share with this one. */
const INBOX = 'Inbox';

/** The received files about which the user was asked. */
const TABLE_NAME = 'shared_files';

const SCHEMA: CoreAppSchema = {
  name: 'CoreSharedFilesProvider',
  version: 1,
  tables: [{ name: TABLE_NAME, columns: [{ name: 'id', type: 'TEXT', primaryKey: true }] }],
};

/** Files from other apps. They are in the device's inbox first, and later belong to an account. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesProvider {
  static readonly SHARED_FILES_FOLDER = 'sharedfiles';

  private readonly logger = CoreLogger.getInstance('CoreSharedFilesProvider');
  private readonly db = asyncInstance(async (): Promise<SQLiteDB> => {
    // if this fails, the functions that use the table report the error
    await CoreUtils.ignoreErrors(CoreApp.createTablesFromSchema(SCHEMA));
    return CoreApp.getDB();
  });

  async initializeDatabase(): Promise<void> {
    await this.db.getInstance();
  }

  /** Finds the next file about which the user wasn't asked yet. Files that the user didn't want are deleted. */
  async checkIOSNewFiles(): Promise<FileEntry | undefined> {
    this.logger.debug('Search for new files on iOS');
    // the folder doesn't exist before the first file was shared
    const entries = await CoreUtils.ignoreErrors(CoreFile.getDirectoryContents(INBOX), []);
    for (const entry of entries.filter(({ isDirectory }) => !isDirectory)) {
      const id = this.getFileId(entry);
      if (!(await CoreUtils.promiseWorks(this.isFileTreated(id)))) {
        this.logger.debug(`Found new file ${entry.name} shared with the app.`);
        await this.markAsTreated(id);
        this.logger.debug(`File marked as "treated": ${entry.name}`);
        return entry;
      }
      void CoreUtils.ignoreErrors(this.deleteInboxFile(entry)); // if this fails, the next search tries again
    }
    return undefined;
  }

  async deleteInboxFile(entry: FileEntry): Promise<void> {
    this.logger.debug(`Delete inbox file: ${entry.name}`);
    await CoreUtils.ignoreErrors(CoreFile.removeFileByFileEntry(entry)); // fails if the file was moved meanwhile
    try {
      await this.unmarkAsTreated(this.getFileId(entry));
      this.logger.debug(`"Treated" mark removed from file: ${entry.name}`);
    } catch (error) {
      this.logger.debug(`Error deleting "treated" mark from file: ${entry.name}`, error);
      throw error;
    }
  }

  getFileId({ name }: Pick<FileEntry, 'name'>): string {
    return Md5.hashStr(name);
  }

  /** Rejects when the user wasn't asked about this file. */
  async isFileTreated(id: string): Promise<{ id: string }> {
    return this.db.getRecord<{ id: string }>(TABLE_NAME, { id });
  }

  async markAsTreated(id: string): Promise<void> {
    if (!(await CoreUtils.promiseWorks(this.isFileTreated(id)))) await this.db.insertRecord(TABLE_NAME, { id });
  }

  async unmarkAsTreated(id: string): Promise<void> {
    await this.db.deleteRecords(TABLE_NAME, { id });
  }

  /**
   * The shared files and folders of an account.
   *
   * @param path The folder, relative to the folder with all shared files.
   * @param mimetypes If given, files of other types are left out. Files of unknown type stay.
   */
  async getSiteSharedFiles(siteId?: string, path = '', mimetypes?: string[]): Promise<FileEntry[]> {
    const folder = CorePath.concatenatePaths(this.getSiteSharedFilesDirPath(siteId), path);
    // the folder doesn't exist before the first file
    const entries = await CoreUtils.ignoreErrors(CoreFile.getDirectoryContents(folder), []);
    return entries.filter(({ name, isDirectory }) => {
      const type = isDirectory ? undefined : CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.getFileExtension(name));
      return !mimetypes || !type || mimetypes.includes(type);
    });
  }

  getSiteSharedFilesDirPath(siteId = CoreSites.getCurrentSiteId()): string {
    return `${CoreFile.getSiteFolder(siteId)}/${CoreSharedFilesProvider.SHARED_FILES_FOLDER}`;
  }

  /** Moves a received file to an account. Replaces a file with the same name. */
  async storeFileInSite(
    entry?: FileEntry,
    newName?: string,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<FileEntry | undefined> {
    if (!entry || !siteId) return undefined;

    const name = newName || entry.name;
    const folder = this.getSiteSharedFilesDirPath(siteId);
    await CoreFile.createDir(folder);
    const stored = await CoreFile.moveExternalFile(entry.toURL(), CorePath.concatenatePaths(folder, name));
    CoreEvents.trigger(CoreEvents.FILE_SHARED, { siteId, name });
    return stored;
  }
}

export const CoreSharedFiles = makeSingletonProxy(CoreSharedFilesProvider);
