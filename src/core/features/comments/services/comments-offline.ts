import { Injectable } from '@angular/core';
import { beginSending, getSendingTime, noteSent, type Sent } from '@/core/classes/arrived';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { makeSingletonProxy } from '@/core/singletons';
import {
  CORE_COMMENTS_DELETED_TABLE,
  CORE_COMMENTS_TABLE,
  type CoreCommentsDBRecord,
  type CoreCommentsDeletedDBRecord,
  type CoreCommentsItemColumns,
} from './database';

/** Keeps comments, and deletions of comments, until the site has them. */
@Injectable({ providedIn: 'root' })
export class CoreCommentsOfflineProvider {
  /** All comments that wait, followed by all deletions. */
  async getAllComments(siteId?: string): Promise<(CoreCommentsDBRecord | CoreCommentsDeletedDBRecord)[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const [comments, deleted] = await Promise.all([
      db.getAllRecords<CoreCommentsDBRecord>(CORE_COMMENTS_TABLE),
      this.getAllDeletedComments(siteId),
    ]);
    return [...comments, ...deleted];
  }

  /** The comment that waits for an item, if there is one, followed by the deletions. */
  async getComments(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<(CoreCommentsDBRecord | CoreCommentsDeletedDBRecord)[]> {
    const [comment, deleted] = await Promise.all([
      this.getComment(contextLevel, instanceId, component, itemId, area, siteId),
      this.getDeletedComments(contextLevel, instanceId, component, itemId, area, siteId),
    ]);
    return comment ? [comment, ...deleted] : deleted;
  }

  async getComment(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<CoreCommentsDBRecord | undefined> {
    try {
      const db = await CoreSites.getSiteDb(siteId);
      return await db.getRecord<CoreCommentsDBRecord>(
        CORE_COMMENTS_TABLE,
        columnsOf(contextLevel, instanceId, component, itemId, area),
      );
    } catch {
      // most items have none
      return undefined;
    }
  }

  /**
   * Stores a comment. It replaces the one that waits for the same item.
   *
   * @param sent What is being sent, if it is.
   */
  async saveComment(
    content: string,
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
    sent?: Sent<string>,
  ): Promise<CoreCommentsDBRecord> {
    const site = await CoreSites.getSite(siteId);
    const record = {
      ...columnsOf(contextLevel, instanceId, component, itemId, area),
      content,
      lastmodified: CoreSiteClock.timestamp(site),
      sent: sent ? JSON.stringify(sent) : null,
    };
    await site.getDb().insertRecord(CORE_COMMENTS_TABLE, record);
    return record;
  }

  /** To be called right before a waiting comment is sent. If no answer comes, the site may have it all the same. */
  async noteSent(
    { contextlevel, instanceid, component, itemid, area, content }: CoreCommentsDBRecord,
    siteId: string,
  ): Promise<void> {
    const key = { ...columnsOf(contextlevel, instanceid, component, itemid, area), content };
    await noteSent({ siteId, table: CORE_COMMENTS_TABLE, key }, await beginSending(content, siteId));
  }

  /** Restores a comment that was replaced by another one. */
  async putBack(comment: CoreCommentsDBRecord, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).insertRecord(CORE_COMMENTS_TABLE, { ...comment });
  }

  async removeComment(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(CORE_COMMENTS_TABLE, columnsOf(contextLevel, instanceId, component, itemId, area));
  }

  /** Deletes a comment that was sent, unless the user has replaced it by another one meanwhile. */
  async removeSentComment(
    content: string,
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(CORE_COMMENTS_TABLE, {
      ...columnsOf(contextLevel, instanceId, component, itemId, area),
      content,
    });
  }

  async getAllDeletedComments(siteId?: string): Promise<CoreCommentsDeletedDBRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getAllRecords(CORE_COMMENTS_DELETED_TABLE);
  }

  async getDeletedComments(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<CoreCommentsDeletedDBRecord[]> {
    try {
      const db = await CoreSites.getSiteDb(siteId);
      return await db.getRecords<CoreCommentsDeletedDBRecord>(
        CORE_COMMENTS_DELETED_TABLE,
        columnsOf(contextLevel, instanceId, component, itemId, area),
      );
    } catch {
      // the comments are then shown as the site has them
      return [];
    }
  }

  /** Stores that a comment is to be deleted from the site. */
  async toDeletionRow(
    commentId: number,
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<CoreWaitingRow<CoreCommentsDeletedDBRecord>> {
    return toWaitingRow(await CoreSites.getSite(siteId), CORE_COMMENTS_DELETED_TABLE, {
      ...columnsOf(contextLevel, instanceId, component, itemId, area),
      commentid: commentId,
      deleted: CoreTimeUtils.timestamp(),
    });
  }

  async deleteComment(...deletion: Parameters<CoreCommentsOfflineProvider['toDeletionRow']>): Promise<void> {
    await storeRows([await this.toDeletionRow(...deletion)]);
  }

  /**
   * To be called right before deletions are sent, as `noteSent`.
   *
   * @param isRefused Whether the site has refused them since. Then the user can take them back.
   */
  async noteSentDeletions(commentIds: number[], siteId: string, isRefused = false): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const sentat = isRefused ? null : await getSendingTime(siteId);
    await Promise.all(
      commentIds.map((commentid) => db.updateRecords(CORE_COMMENTS_DELETED_TABLE, { sentat }, { commentid })),
    );
  }

  async undoDeleteComment(commentId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(CORE_COMMENTS_DELETED_TABLE, { commentid: commentId });
  }

  async removeDeletedComments(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(CORE_COMMENTS_DELETED_TABLE, columnsOf(contextLevel, instanceId, component, itemId, area));
  }
}

export const CoreCommentsOffline = makeSingletonProxy(CoreCommentsOfflineProvider);

const columnsOf = (contextlevel: string, instanceid: number, component: string, itemid: number, area: string) =>
  ({ contextlevel, instanceid, component, itemid, area }) satisfies CoreCommentsItemColumns;
