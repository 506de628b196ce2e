/*
 * Keeps the download queue in two places: rows in a database table of the app, and promises in
 * memory for the callers who wait. Both are keyed by site and file, but neither follows the other:
 * removing a row settles no promise, and settling a promise leaves the row. The table gets its
 * instance in initializeDatabase. As merge compares a request with an entry that was read before,
 * reading and merging belong together inside inTurn.
 */
import { Injectable } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { CoreError } from '@/core/classes/errors/error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreApp } from '@/core/services/app';
import { CoreTextUtils } from '@/core/services/text-utils';
import {
  type CoreFilepoolQueueDBRecord,
  type CoreFilepoolQueueEntry,
  FILEPOOL_APP_SCHEMA,
  QUEUE_TABLE_NAME,
} from './database';
import type { CoreFilepoolComponentLink, CoreFilepoolFileVersion, CoreFilepoolOnProgress } from './types';

/** Shared by all callers who wait for the same file. */
export interface CoreFilepoolQueueDeferred {
  promise: CorePromisedValue<void>;
  /**
   * There is one callback per file: a later caller who brings one replaces that of an earlier
   * caller.
   */
  onProgress?: CoreFilepoolOnProgress;
}

export interface QueueRequest extends CoreFilepoolFileVersion {
  siteId: string;
  fileId: string;
  url: string;
  priority: number;
  path?: string;
  link?: CoreFilepoolComponentLink;
}

type QueueKey = Pick<CoreFilepoolQueueDBRecord, 'siteId' | 'fileId'>;

/** The files in the queue, and the callers who wait for them. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolQueueRecords {
  private readonly table = asyncInstance<CoreDatabaseTableProxy<CoreFilepoolQueueDBRecord, 'siteId' | 'fileId'>>();
  private readonly deferreds = new Map<string, CoreFilepoolQueueDeferred>();
  private readonly turns = new Map<string, Promise<unknown>>();

  async initializeDatabase(): Promise<void> {
    // if this fails, the next start tries again
    await CoreApp.createTablesFromSchema(FILEPOOL_APP_SCHEMA).catch(() => undefined);
    const config = { cachingStrategy: CoreDatabaseCachingStrategy.Lazy };
    const table = new CoreDatabaseTableProxy<CoreFilepoolQueueDBRecord, 'siteId' | 'fileId'>(
      config,
      CoreApp.getDB(),
      QUEUE_TABLE_NAME,
      ['siteId', 'fileId'],
    );
    await table.initialize();
    // Set only after initialize has succeeded, so that nobody gets a table that is not ready.
    this.table.setInstance(table);
  }

  async get(siteId: string, fileId: string): Promise<CoreFilepoolQueueEntry> {
    const row = await this.table.getOneByPrimaryKey({ siteId, fileId }).catch(() => undefined);
    // Any failure of the read ends here, not just a missing row.
    if (!row) throw new CoreError('File not found in queue.');
    return withLinks(row);
  }

  /** The next file to download. Rejects when the queue is empty. */
  async getFirst(): Promise<CoreFilepoolQueueEntry> {
    // A higher priority goes first, and among equals the file added earlier. Merging leaves the
    // added time alone, so a file that is asked for again keeps its place unless its priority
    // rises.
    return withLinks(await this.table.getOne({}, { sorting: [{ priority: 'desc' }, { added: 'asc' }] }));
  }

  async remove({ siteId, fileId }: QueueKey): Promise<void> {
    await this.table.deleteByPrimaryKey({ siteId, fileId });
  }

  async insert({ link, path, isexternalfile, ...request }: QueueRequest): Promise<void> {
    await this.table.insert({
      ...request,
      path: path || undefined,
      isexternalfile: isexternalfile ? 1 : 0,
      links: JSON.stringify(link ? [link] : []),
      added: Date.now(),
    });
  }

  /** Adds a new request for a file to its existing record. */
  async merge({ linksUnserialized: links, ...row }: CoreFilepoolQueueEntry, request: QueueRequest): Promise<void> {
    const { siteId, fileId, link, priority } = request;
    const external = request.isexternalfile ? 1 : 0;
    const changes: Partial<CoreFilepoolQueueDBRecord> = {};
    // Priority only goes up: a row with 1 stays at 1 when a request with 0 comes.
    if (priority > row.priority) changes.priority = priority;
    if (request.revision && request.revision !== row.revision) changes.revision = request.revision;
    if (request.timemodified && request.timemodified !== row.timemodified) changes.timemodified = request.timemodified;
    if (request.path && request.path !== row.path) changes.path = request.path;
    // Unlike with the revision, time and path above, a missing value counts here: a request
    // without the flag sets a stored 1 back to 0. The repository type below works the same way.
    if (external !== (row.isexternalfile ?? 0)) changes.isexternalfile = external;
    if ((request.repositorytype ?? '') !== (row.repositorytype ?? ''))
      changes.repositorytype = request.repositorytype ?? '';
    if (link && !links.some((other) => isSameLink(other, link))) changes.links = JSON.stringify([...links, link]);

    if (Object.keys(changes).length) await this.table.update(changes, { siteId, fileId });
  }

  /** Runs functions that read and then change the record of a file. Those of the same file run one after the other. */
  async inTurn<T>({ siteId, fileId }: QueueKey, work: () => Promise<T>): Promise<T> {
    const key = `${siteId}#${fileId}`;
    // The work must not wait for another inTurn of the same file, as that one would wait for this
    // one to end.
    const previous = this.turns.get(key) ?? Promise.resolve();
    // Passed twice so that the work also runs after a failed turn. Otherwise one error would be
    // handed on to everyone behind it.
    const turn = previous.then(work, work);
    this.turns.set(key, turn);
    try {
      return await turn;
    } finally {
      // With A running and B waiting, the map holds B, so A leaves it there. Deleting it would let
      // a third caller start beside B.
      if (this.turns.get(key) === turn) this.turns.delete(key);
    }
  }

  // Waiting callers.

  getDeferred(
    siteId: string,
    fileId: string,
    create = true,
    onProgress?: CoreFilepoolOnProgress,
  ): CoreFilepoolQueueDeferred | undefined {
    const key = `${siteId}#${fileId}`;
    let deferred = this.deferreds.get(key);
    if (!deferred && create) {
      deferred = { promise: new CorePromisedValue<void>() };
      // callers may not wait for the file, and then its error must not count as unhandled
      deferred.promise.catch(() => undefined);
      this.deferreds.set(key, deferred);
    }
    if (deferred && onProgress) deferred.onProgress = onProgress;
    return deferred;
  }

  settleDeferred(siteId: string, fileId: string, success: boolean, message = ''): void {
    const key = `${siteId}#${fileId}`;
    const deferred = this.deferreds.get(key);
    // Taken out before it is settled, so whoever asks from now on gets a new promise rather than a
    // finished one. When nobody waits, nothing else happens.
    this.deferreds.delete(key);
    if (success) deferred?.promise.resolve();
    else deferred?.promise.reject(new CoreError(message));
  }
}

function withLinks(row: CoreFilepoolQueueDBRecord): CoreFilepoolQueueEntry {
  return { ...row, linksUnserialized: CoreTextUtils.parseJSON<CoreFilepoolComponentLink[]>(row.links ?? '', []) };
}

function isSameLink(a: CoreFilepoolComponentLink, b: CoreFilepoolComponentLink): boolean {
  // Ids are compared as text, so 1 and '1' are one link.
  return a.component === b.component && String(a.componentId) === String(b.componentId);
}
