/*
 * Keeps two tables for each site: one with the stored files, one with the links between files and
 * the components that use them. Calls about a component read its links first, then look up the
 * files by their ids. Component ids are converted on the way into the links table and back on the
 * way out, so a lookup has to convert them like an insert. Files are either marked as stale, which
 * makes them outdated, or deleted together with their links and announced by an event.
 */
import { inject, Injectable } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import { lazyKeyedMap } from '@/core/classes/lazy-map';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { CoreError } from '@/core/classes/errors/error';
import { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreFile, isNotFound } from '@/core/services/file';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreFilepoolAddresses } from './addresses';
import {
  type CoreFilepoolFileEntry,
  type CoreFilepoolLinksRecord,
  FILES_TABLE_NAME,
  LINKS_TABLE_NAME,
} from './database';
import { CoreFilepoolEvents } from './events';
import type { CoreFilepoolComponentLink } from './types';

/** Stores which files are downloaded, and which components use them. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolRecords {
  private readonly addresses = inject(CoreFilepoolAddresses);
  private readonly events = inject(CoreFilepoolEvents);

  /**
   * When a table is destroyed, its entry is dropped, so that a later access doesn't get the
   * destroyed table.
   */
  private readonly files = lazyKeyedMap((siteId) =>
    asyncInstance(() =>
      CoreSites.getSiteTable<CoreFilepoolFileEntry, 'fileId'>(FILES_TABLE_NAME, {
        siteId,
        config: { cachingStrategy: CoreDatabaseCachingStrategy.Lazy },
        primaryKeyColumns: ['fileId'],
        onDestroy: () => delete this.files[siteId],
      }),
    ),
  );

  /**
   * All three columns form the key, so a file can be linked to several components, and to several
   * ids of one component.
   */
  private readonly links = lazyKeyedMap((siteId) =>
    asyncInstance(() =>
      CoreSites.getSiteTable<CoreFilepoolLinksRecord, keyof CoreFilepoolLinksRecord>(LINKS_TABLE_NAME, {
        siteId,
        config: { cachingStrategy: CoreDatabaseCachingStrategy.Lazy },
        primaryKeyColumns: ['fileId', 'component', 'componentId'],
        onDestroy: () => delete this.links[siteId],
      }),
    ),
  );

  /** The files that are being deleted. */
  private readonly removals = new Map<string, Promise<void>>();

  // Files.

  /** The record of a stored file, or nothing. */
  async getFile(siteId: string, fileId: string): Promise<CoreFilepoolFileEntry | undefined> {
    // A failed query looks the same as a missing record: callers then take the file as not
    // downloaded.
    return this.files[siteId].getOneByPrimaryKey({ fileId }).catch(() => undefined);
  }

  /** The path of a downloaded file. If it isn't downloaded, its default path. */
  async getStoredPath(siteId: string, fileId: string): Promise<string> {
    const file = await this.getFile(siteId, fileId);
    return file?.path || this.addresses.getPoolPath(siteId, fileId, file?.extension);
  }

  async getFileUrlByPath(siteId: string, path: string): Promise<string> {
    return (await this.files[siteId].getOne({ path })).url;
  }

  async addFile(siteId: string, fileId: string, file: Omit<CoreFilepoolFileEntry, 'fileId'>): Promise<void> {
    // The id comes last to win over one inside the record: fillExtensionInFile passes a whole old
    // record, old id included, along with the new id.
    await this.files[siteId].insert({ ...file, fileId });
  }

  // Components that use files.

  /** Converts an id to a number if possible. -1 stands for no id. */
  fixComponentId(id?: string | number | null): string | number {
    if (typeof id === 'number') return id;
    if (id === undefined || id === null) return -1;
    // The whole text has to be an integer: " 42 " becomes 42, but "12abc" stays a text, although
    // parseInt alone would make 12 of it.
    return /^\s*[+-]?\d+\s*$/.test(id) ? parseInt(id, 10) : id;
  }

  createComponentLink(component?: string, componentId?: string | number): CoreFilepoolComponentLink | undefined {
    return component ? { component, componentId: this.fixComponentId(componentId) } : undefined;
  }

  async addLink(siteId: string, fileId: string, component?: string, componentId?: string | number): Promise<void> {
    if (!component) throw new CoreError('Cannot add link because component is invalid.');
    await this.links[siteId].insert({ fileId, component, componentId: this.toStoredId(componentId) });
  }

  async addLinks(siteId: string, fileId: string, links: CoreFilepoolComponentLink[]): Promise<void> {
    await Promise.all(links.map((link) => this.addLink(siteId, fileId, link.component, link.componentId)));
  }

  async getFileLinks(siteId: string, fileId: string): Promise<CoreFilepoolLinksRecord[]> {
    return (await this.links[siteId].getMany({ fileId })).map((link) => this.fromStored(link));
  }

  async getComponentFiles(
    siteId: string | undefined,
    component: string,
    componentId?: string | number,
  ): Promise<CoreFilepoolLinksRecord[]> {
    // The id must be converted as in addLink, or links stored for the id 0 wouldn't be found.
    const conditions = { component, componentId: this.toStoredId(componentId) };
    return (await this.links[siteId || CoreSites.getCurrentSiteId()].getMany(conditions)).map((link) =>
      this.fromStored(link),
    );
  }

  async componentHasFiles(siteId: string, component: string, componentId?: string | number): Promise<void> {
    const hasFiles = await this.links[siteId].hasAny({ component, componentId: this.toStoredId(componentId) });
    if (!hasFiles) throw new CoreError("Component doesn't have files");
  }

  async getFilesByComponent(
    siteId: string,
    component: string,
    componentId?: string | number,
  ): Promise<CoreFilepoolFileEntry[]> {
    const links = await this.getComponentFiles(siteId, component, componentId);
    const files = await Promise.all(links.map((link) => this.getFile(siteId, link.fileId)));
    return files.filter((file) => !!file);
  }

  async getFilesSizeByComponent(siteId: string, component: string, componentId?: string | number): Promise<number> {
    // A file without a path, or whose size can't be read, counts as 0 instead of failing the whole
    // sum.
    const files = await this.getFilesByComponent(siteId, component, componentId);
    const sizes = await Promise.all(
      files.map((file) => (file.path ? CoreFile.getFileSize(file.path).catch(() => 0) : 0)),
    );
    return sizes.reduce((total, size) => total + size, 0);
  }

  // Outdated files.

  isFileOutdated(file: CoreFilepoolFileEntry, revision = 0, timemodified = 0): boolean {
    // Only higher numbers count as newer. If revision 3 and time 100 are stored, a request for 3
    // and 120 finds the file outdated, one for 2 and 90 doesn't. With 0 and 0, just the stale mark
    // decides.
    return !!file.stale || revision > (file.revision ?? 0) || timemodified > (file.timemodified ?? 0);
  }

  /** Whether the app can't find out when the file changes on the site. */
  isFileUpdateUnknown(file: CoreFilepoolFileEntry): boolean {
    return !!file.isexternalfile || (!file.revision && !file.timemodified);
  }

  async invalidateFile(siteId: string, fileId: string): Promise<void> {
    await this.files[siteId].update({ stale: 1 }, { fileId });
  }

  async invalidateAllFiles(siteId: string, onlyUnknown = true): Promise<void> {
    if (!onlyUnknown) return this.files[siteId].update({ stale: 1 });
    await this.files[siteId].updateWhere(
      { stale: 1 },
      { sql: UPDATE_UNKNOWN, js: (file) => this.isFileUpdateUnknown(file) },
    );
  }

  async invalidateFilesByComponent(
    siteId: string | undefined,
    component: string,
    componentId?: string | number,
    onlyUnknown = true,
  ): Promise<void> {
    const site = siteId || CoreSites.getCurrentSiteId();
    const ids = new Set((await this.getComponentFiles(site, component, componentId)).map((link) => link.fileId));
    if (!ids.size) return;

    const { sql, params } = SQLiteDB.getInOrEqual([...ids]);
    // UPDATE_UNKNOWN needs its brackets, as AND binds tighter than OR: without them, files of
    // other components would be marked too. The SQL and the function have to pick the same rows.
    await this.files[site].updateWhere(
      { stale: 1 },
      {
        sql: `fileId ${sql}${onlyUnknown ? ` AND (${UPDATE_UNKNOWN})` : ''}`,
        sqlParams: params,
        js: (file) => ids.has(file.fileId) && (!onlyUnknown || this.isFileUpdateUnknown(file)),
      },
    );
  }

  // Deleting files.

  /**
   * Deletes a file and its records. When two activities are deleted at the same time, both may use the same file, and
   * the device can't delete it twice at once.
   */
  removeFileById(siteId: string, fileId: string): Promise<void> {
    const key = `${siteId}#${fileId}`;
    // Nothing is awaited between looking up the key and setting it, so two calls can't both start
    // a deletion. The second gets the promise of the first, and its failure too. Once the deletion
    // ends, the key is freed and a later call starts anew.
    const removal = this.removals.get(key) ?? this.removeFile(siteId, fileId).finally(() => this.removals.delete(key));
    this.removals.set(key, removal);
    return removal;
  }

  private async removeFile(siteId: string, fileId: string): Promise<void> {
    // This is read before the records go, as the event and the plugin handler need the path and
    // the links afterwards.
    const [file, path, links] = await Promise.all([
      this.getFile(siteId, fileId),
      this.getStoredPath(siteId, fileId),
      this.getFileLinks(siteId, fileId),
    ]);
    // Each deletion is tried even if another one fails, and the event is sent regardless. The
    // first failure, in this order, is thrown at the end.
    const results = await Promise.allSettled([
      this.files[siteId].deleteByPrimaryKey({ fileId }),
      this.links[siteId].delete({ fileId }),
      this.deleteFromDevice(path),
    ]);
    this.events.notifyFileDeleted(siteId, fileId, links);
    // the file is deleted, even if its handler fails
    if (file?.url) await CorePluginFileDelegate.fileDeleted(file.url, path, siteId).catch(() => undefined);

    const failure = results.find((result) => result.status === 'rejected');
    if (failure) throw failure.reason;
  }

  async removeFilesByComponent(siteId: string, component: string, componentId?: string | number): Promise<void> {
    // A file goes even if other components use it as well, since removeFile deletes it with all
    // its links.
    const links = await this.getComponentFiles(siteId, component, componentId);
    await Promise.all(links.map((link) => this.removeFileById(siteId, link.fileId)));
  }

  /** Deletes the records of all files of a site. Their folder was deleted before. */
  async clear(siteId: string): Promise<void> {
    const [files, links] = await Promise.all([this.files[siteId].getMany(), this.links[siteId].getMany()]);
    await Promise.all([this.files[siteId].delete(), this.links[siteId].delete()]);
    for (const { fileId } of files) {
      this.events.notifyFileDeleted(
        siteId,
        fileId,
        links.filter((link) => link.fileId === fileId).map((link) => this.fromStored(link)),
      );
    }
  }

  /** Adds the file's extension to an old record that doesn't have it. */
  async fillExtensionInFile(file: CoreFilepoolFileEntry, siteId: string): Promise<void> {
    if (typeof file.extension === 'string') return;
    const extension = CoreMimetypeUtils.getFileExtension(file.path ?? '');
    if (!extension) return this.invalidateFile(siteId, file.fileId);

    const fileId = CoreMimetypeUtils.removeExtension(file.fileId);
    // The new record is written before the old one is deleted, so a failure in between leaves two
    // records rather than none.
    await this.addFile(siteId, fileId, { ...file, extension });
    // If the id had no extension, both records share one key, and the deletion below would remove
    // the one just written.
    if (fileId === file.fileId) return;
    await this.files[siteId].deleteByPrimaryKey({ fileId: file.fileId });
    await this.links[siteId].update({ fileId }, { fileId: file.fileId });
  }

  private async deleteFromDevice(path: string): Promise<void> {
    if (!CoreFile.isAvailable()) return;
    // A file that is already gone counts as deleted. Other errors reach removeFile, which finishes
    // its work before it throws them.
    await CoreFile.removeFile(path).catch((error: unknown) => {
      if (!isNotFound(error)) throw error;
    });
  }

  /** In the database, the id 0 is stored as an empty text. */
  private toStoredId(componentId?: string | number): string | number {
    // No id becomes -1, which isn't falsy, so it stays distinct from 0: undefined is stored as -1,
    // but 0 and "0" as an empty text.
    return this.fixComponentId(componentId) || '';
  }

  private fromStored(link: CoreFilepoolLinksRecord): CoreFilepoolLinksRecord {
    // Reverses toStoredId, and turns whole numbers that come back as text into numbers again.
    return { ...link, componentId: link.componentId === '' ? 0 : this.fixComponentId(link.componentId) };
  }
}

/**
 * The same rule as isFileUpdateUnknown, so change both together. In SQL, NULL = 0 isn't true,
 * hence the separate tests for NULL.
 */
const UPDATE_UNKNOWN =
  'isexternalfile = 1 OR ((revision IS NULL OR revision = 0) AND (timemodified IS NULL OR timemodified = 0))';
