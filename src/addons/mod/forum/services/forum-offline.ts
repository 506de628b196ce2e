/*
 * Stores unsent discussions and replies in two tables of the site's database, and works out the
 * folders for their attachments. The row builders only read and prepare: their caller decides when
 * a row is written, alone or as part of sending. They carry over what is noted as sent from the
 * row they replace, as discarding depends on it later. Reading turns the JSON text of the options
 * back into an object. Deleting or discarding a row leaves its folder alone, so callers have to
 * remove the files separately.
 */
import { Injectable } from '@angular/core';
import { noteSent, type RowWithSent, type Sent } from '@/core/classes/arrived';
import type { SQLiteDB, SQLiteDBRecordValues } from '@/core/classes/sqlitedb';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreFile } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { ADDON_MOD_FORUM_ALL_PARTICIPANTS } from '../constants';
import type { AddonModForumPostOptions, AddonModForumPostVersion } from '../types';
import {
  ADDON_MOD_FORUM_DISCUSSIONS_TABLE,
  ADDON_MOD_FORUM_REPLIES_TABLE,
  type AddonModForumDBRecord,
  type AddonModForumStoredDiscussion,
  type AddonModForumStoredReply,
} from './database';

/** Keeps discussions and replies until the site has them. Where no user is given, the site's own is meant. */
@Injectable({ providedIn: 'root' })
export class AddonModForumOfflineProvider {
  // Discussions

  /**
   * @param groupId 0 and nothing stand for all participants.
   * @param timeCreated In milliseconds: that of a stored discussion, which this one replaces, or nothing for now.
   */
  async toDiscussionRow(
    forumId: number,
    name: string,
    courseId: number,
    subject: string,
    message: string,
    options?: AddonModForumPostOptions,
    groupId?: number,
    timeCreated?: number,
    siteId?: string,
    userId?: number,
  ): Promise<CoreWaitingRow<AddonModForumDBRecord<AddonModForumStoredDiscussion>>> {
    const site = await CoreSites.getSite(siteId);
    // These three columns are the primary key of the table. The same forum, user and time address
    // the same row, while another time makes a second discussion. Because of `||`, a user id or
    // time of 0 falls back to the site's user or to now.
    const key = { forumid: forumId, userid: userId || site.getUserId(), timecreated: timeCreated || Date.now() };
    // The query gives a list, so for a discussion that is new on the device `replaced` is simply
    // undefined.
    const [replaced] = await site
      .getDb()
      .getRecords<AddonModForumDBRecord<AddonModForumStoredDiscussion>>(ADDON_MOD_FORUM_DISCUSSIONS_TABLE, key);
    // `sent` is taken from the replaced row: an edit would otherwise forget that the site may
    // already hold an earlier version, and `discard` would then drop the row without a trace. The
    // folder of the attachments depends on the same time as the key.
    const record: AddonModForumDBRecord<AddonModForumStoredDiscussion> = {
      ...key,
      name,
      courseid: courseId,
      subject,
      message,
      options: JSON.stringify(options ?? {}),
      groupid: groupId || ADDON_MOD_FORUM_ALL_PARTICIPANTS,
      sent: replaced?.sent ?? null,
    };
    // Nothing is written yet. `addNewDiscussion` stores the row at once, whereas the helper first
    // adds its own `sent` and can pass the row on to the outbox.
    return toWaitingRow(site, ADDON_MOD_FORUM_DISCUSSIONS_TABLE, record);
  }

  /**
   * The parameters are those of `toDiscussionRow`, in the same order. Without a time it adds a
   * discussion instead of replacing one.
   */
  async addNewDiscussion(...discussion: Parameters<AddonModForumOfflineProvider['toDiscussionRow']>): Promise<void> {
    await storeRows([await this.toDiscussionRow(...discussion)]);
  }

  /** Remembers what is sent of a discussion: if nobody answers, the site may have it all the same. */
  async noteSentDiscussion(
    forumId: number,
    timeCreated: number,
    sent: Sent<AddonModForumPostVersion>,
    siteId: string,
    userId?: number,
  ): Promise<void> {
    // The key has to name all three columns of the primary key, with the time under which the
    // discussion was stored. The site is loaded only when no user is given.
    const key = {
      forumid: forumId,
      userid: userId || (await CoreSites.getSite(siteId)).getUserId(),
      timecreated: timeCreated,
    };
    await noteSent({ siteId, table: ADDON_MOD_FORUM_DISCUSSIONS_TABLE, key }, sent);
  }

  /** Rejects when there is none. */
  async getNewDiscussion(
    forumId: number,
    timeCreated: number,
    siteId?: string,
    userId?: number,
  ): Promise<AddonModForumStoredDiscussion> {
    // The helper relies on the rejection: after sending, a failure here tells it that nothing
    // waits any more and that the stored copies of the files can go.
    const site = await CoreSites.getSite(siteId);
    return parseOptions(
      await site
        .getDb()
        .getRecord<AddonModForumDBRecord<AddonModForumStoredDiscussion>>(ADDON_MOD_FORUM_DISCUSSIONS_TABLE, {
          forumid: forumId,
          userid: userId || site.getUserId(),
          timecreated: timeCreated,
        }),
    );
  }

  async getNewDiscussions(forumId: number, siteId?: string, userId?: number): Promise<AddonModForumStoredDiscussion[]> {
    return this.getOfUser(ADDON_MOD_FORUM_DISCUSSIONS_TABLE, { forumid: forumId }, siteId, userId);
  }

  /** Answers those of all users of the site who use this device. */
  async getAllNewDiscussions(siteId?: string): Promise<AddonModForumStoredDiscussion[]> {
    // No condition on the user is set, so the `userid` of each record tells whose discussion it
    // is.
    const db = await CoreSites.getSiteDb(siteId);
    return (
      await db.getAllRecords<AddonModForumDBRecord<AddonModForumStoredDiscussion>>(ADDON_MOD_FORUM_DISCUSSIONS_TABLE)
    ).map(parseOptions);
  }

  async hasNewDiscussions(forumId: number, siteId?: string, userId?: number): Promise<boolean> {
    return hasAny(this.getNewDiscussions(forumId, siteId, userId));
  }

  /** The attached files stay on the device. */
  async deleteNewDiscussion(forumId: number, timeCreated: number, siteId?: string, userId?: number): Promise<void> {
    // The row goes whatever its `sent` holds, which suits a discussion that the site has
    // confirmed. For one that the user gives up, `discardNewDiscussion` keeps the trace that is
    // still needed.
    const site = await CoreSites.getSite(siteId);
    await site.getDb().deleteRecords(ADDON_MOD_FORUM_DISCUSSIONS_TABLE, {
      forumid: forumId,
      userid: userId || site.getUserId(),
      timecreated: timeCreated,
    });
  }

  /** As `discardReply`. */
  async discardNewDiscussion(forumId: number, timeCreated: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    // There is no user parameter here: only the site's own user can discard a discussion.
    const key = { forumid: forumId, userid: site.getUserId(), timecreated: timeCreated };
    return discard(site.getDb(), ADDON_MOD_FORUM_DISCUSSIONS_TABLE, key);
  }

  // Replies

  /**
   * A reply replaces another one to the same post, and keeps its time: the site may have got the older version, though
   * its answer was lost.
   */
  async toReplyRow(
    postId: number,
    discussionId: number,
    forumId: number,
    name: string,
    courseId: number,
    subject: string,
    message: string,
    options?: AddonModForumPostOptions,
    siteId?: string,
    userId?: number,
  ): Promise<CoreWaitingRow<AddonModForumDBRecord<AddonModForumStoredReply>>> {
    const site = await CoreSites.getSite(siteId);
    // The time isn't part of this key, unlike that of a discussion, so a user has one waiting
    // reply per post and a second save overwrites the first.
    const key = { postid: postId, userid: userId || site.getUserId() };
    const [replaced] = await site
      .getDb()
      .getRecords<AddonModForumDBRecord<AddonModForumStoredReply>>(ADDON_MOD_FORUM_REPLIES_TABLE, key);
    // The helper shows a waiting reply under the negative of its time. If it is first stored at
    // 1700000000000 and edited a minute later, it keeps that time, and so its id of -1700000000000
    // in the list of posts.
    const record: AddonModForumDBRecord<AddonModForumStoredReply> = {
      ...key,
      discussionid: discussionId,
      forumid: forumId,
      name,
      courseid: courseId,
      subject,
      message,
      options: JSON.stringify(options ?? {}),
      timecreated: replaced?.timecreated ?? Date.now(),
      sent: replaced?.sent ?? null,
    };
    return toWaitingRow(site, ADDON_MOD_FORUM_REPLIES_TABLE, record);
  }

  async replyPost(...reply: Parameters<AddonModForumOfflineProvider['toReplyRow']>): Promise<void> {
    await storeRows([await this.toReplyRow(...reply)]);
  }

  /** As `noteSentDiscussion`. */
  async noteSentReply(
    postId: number,
    sent: Sent<AddonModForumPostVersion>,
    siteId: string,
    userId?: number,
  ): Promise<void> {
    // Post and user are enough to find the row, so no time is needed here.
    const key = { postid: postId, userid: userId || (await CoreSites.getSite(siteId)).getUserId() };
    await noteSent({ siteId, table: ADDON_MOD_FORUM_REPLIES_TABLE, key }, sent);
  }

  async getDiscussionReplies(
    discussionId: number,
    siteId?: string,
    userId?: number,
  ): Promise<AddonModForumStoredReply[]> {
    return this.getOfUser(ADDON_MOD_FORUM_REPLIES_TABLE, { discussionid: discussionId }, siteId, userId);
  }

  async getForumReplies(forumId: number, siteId?: string, userId?: number): Promise<AddonModForumStoredReply[]> {
    return this.getOfUser(ADDON_MOD_FORUM_REPLIES_TABLE, { forumid: forumId }, siteId, userId);
  }

  /** Answers those of all users of the site who use this device. */
  async getAllReplies(siteId?: string): Promise<AddonModForumStoredReply[]> {
    // As with the discussions, the user of each reply has to be read from its record.
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getAllRecords<AddonModForumDBRecord<AddonModForumStoredReply>>(ADDON_MOD_FORUM_REPLIES_TABLE)).map(
      parseOptions,
    );
  }

  async hasDiscussionReplies(discussionId: number, siteId?: string, userId?: number): Promise<boolean> {
    return hasAny(this.getDiscussionReplies(discussionId, siteId, userId));
  }

  async hasForumReplies(forumId: number, siteId?: string, userId?: number): Promise<boolean> {
    return hasAny(this.getForumReplies(forumId, siteId, userId));
  }

  /** The attached files stay on the device. */
  async deleteReply(postId: number, siteId?: string, userId?: number): Promise<void> {
    // This also removes a reply that has something in `sent`. `discardReply` is the one that looks
    // at it first.
    const site = await CoreSites.getSite(siteId);
    await site
      .getDb()
      .deleteRecords(ADDON_MOD_FORUM_REPLIES_TABLE, { postid: postId, userid: userId || site.getUserId() });
  }

  /**
   * Deletes what the user doesn't want to send any more. The site may have it when it was sent without an answer: then
   * one without a message takes its place, with which a sync deletes it there. Answers whether that is so.
   */
  async discardReply(postId: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    return discard(site.getDb(), ADDON_MOD_FORUM_REPLIES_TABLE, { postid: postId, userid: site.getUserId() });
  }

  // Folders of attachments

  async getForumFolder(forumId: number, siteId?: string): Promise<string> {
    // For forum 7 this ends in `offlineforum/7`, inside the folder of the site. Both kinds of
    // attachment folders lie below it.
    return CorePath.concatenatePaths(
      CoreFile.getSiteFolder((await CoreSites.getSite(siteId)).getId()),
      `offlineforum/${forumId}`,
    );
  }

  async getNewDiscussionFolder(forumId: number, timeCreated: number, siteId?: string): Promise<string> {
    // The time has to be that of the stored row, or the files won't be found again: 1000 in forum
    // 7 gives `offlineforum/7/newdisc_1000`.
    return CorePath.concatenatePaths(await this.getForumFolder(forumId, siteId), `newdisc_${timeCreated}`);
  }

  async getReplyFolder(forumId: number, postId: number, siteId?: string, userId?: number): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    // A reply of user 3 to post 42 gets `reply_42_3`. The user id keeps apart the files of
    // different users who answer the same post.
    return CorePath.concatenatePaths(
      await this.getForumFolder(forumId, siteId),
      `reply_${postId}_${userId || site.getUserId()}`,
    );
  }

  private async getOfUser<T extends { options: AddonModForumPostOptions }>(
    table: string,
    conditions: SQLiteDBRecordValues,
    siteId?: string,
    userId?: number,
  ): Promise<T[]> {
    const site = await CoreSites.getSite(siteId);
    // The user comes after the spread conditions, so it limits the query even if they name a
    // `userid` themselves.
    const records = await site
      .getDb()
      .getRecords<AddonModForumDBRecord<T>>(table, { ...conditions, userid: userId || site.getUserId() });
    return records.map((record) => parseOptions<T>(record));
  }
}

export const AddonModForumOffline = makeSingletonProxy(AddonModForumOfflineProvider);

/**
 * Takes a single parameter, so it can be given straight to `map`, whose index it ignores. The
 * empty object is the fallback for the parsing. The cast is needed because TypeScript can't prove
 * that replacing `options` gives back the generic type.
 */
function parseOptions<T extends { options: AddonModForumPostOptions }>(record: AddonModForumDBRecord<T>): T {
  return { ...record, options: CoreTextUtils.parseJSON<AddonModForumPostOptions>(record.options, {}) } as unknown as T;
}

async function discard(db: SQLiteDB, table: string, key: SQLiteDBRecordValues): Promise<boolean> {
  // The row is read before anything changes, as its `sent` decides between emptying and deleting.
  const [row] = await db.getRecords<RowWithSent>(table, key);
  // Only the texts and options are emptied. The key, the time and `sent` stay, so a sync still has
  // what it needs to find the post on the site.
  if (row?.sent) await db.updateRecords(table, { subject: '', message: '', options: '{}' }, key);
  else await db.deleteRecords(table, key);
  // True means that an emptied row still waits for a sync. It is false when the row was deleted,
  // and also when there was none.
  return !!row?.sent;
}

/**
 * Takes the promise instead of the list, so that a read that rejects is caught here and not in
 * each caller.
 */
async function hasAny(items: Promise<unknown[]>): Promise<boolean> {
  try {
    return (await items).length > 0;
  } catch {
    // A failed read looks the same as an empty list to the callers. Whoever has to tell them apart
    // must call the method that gets the items.
    return false;
  }
}
