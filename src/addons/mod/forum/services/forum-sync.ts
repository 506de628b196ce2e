/*
 * Sends forum work that waits on the device, namely new discussions, replies and ratings, and
 * reports what changed and what was refused. Discussions and replies are synced under an id made
 * of the forum or discussion and the user. A sync reads the stored rows, finds out which of them
 * the site has got before, sends the rest and removes the rows that are settled. Senders write
 * into one shared result object, from which the sync decides whether cached lists are out of date.
 * The background sync runs the same methods for the rows of a site and passes their results on as
 * kept warnings and events.
 */
import { Injectable } from '@angular/core';
import { beginSending, clearDoubts, confirm, getSent, sendInTurn } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { describeWork } from '@/core/classes/sync-base';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreRatingSync } from '@/core/features/rating/services/rating-sync';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreGroups } from '@/core/services/groups';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  type AddonModForumArrivedPost,
  type AddonModForumWrittenItem,
  bringUpToDate,
  findArrivedDiscussions,
  findArrivedReplies,
  toVersion,
} from '../classes/has-arrived';
import {
  ADDON_MOD_FORUM_ALL_GROUPS,
  ADDON_MOD_FORUM_AUTO_SYNCED,
  ADDON_MOD_FORUM_COMPONENT,
  ADDON_MOD_FORUM_MANUAL_SYNCED,
  ADDON_MOD_FORUM_SYNC_INTERVAL,
  type AddonModForumSyncedData,
} from '../constants';
import type { AddonModForumPostItem, AddonModForumPostOptions } from '../types';
import {
  ADDON_MOD_FORUM_DISCUSSIONS_TABLE,
  ADDON_MOD_FORUM_REPLIES_TABLE,
  type AddonModForumStoredDiscussion,
  type AddonModForumStoredReply,
} from './database';
import { AddonModForum } from './forum';
import { AddonModForumHelper } from './forum-helper';
import { AddonModForumOffline } from './forum-offline';

/** The user's own work in a stored post, without the options. */
type WrittenWork<T extends { options: unknown }> = Omit<T, 'options'>;

/**
 * One object is created per sync and filled in place by the senders. That way the finally blocks
 * can still see what was sent when a later send has thrown.
 */
export interface AddonModForumSyncResult {
  warnings: string[];
  /** Whether something was sent, or dropped. */
  updated: boolean;
}

/**
 * A waiting discussion has no id of the site yet, so its forum and its creation time identify it
 * and its folder.
 */
const DISCUSSIONS: CoreCourseActivityTable<WrittenWork<AddonModForumStoredDiscussion>> = {
  table: ADDON_MOD_FORUM_DISCUSSIONS_TABLE,
  idColumn: 'forumid',
  getTexts: ({ subject, message }) => [subject, message],
  getFolders: async ({ forumid, timecreated }, siteId) => [
    await AddonModForumOffline.getNewDiscussionFolder(forumid, timecreated, siteId),
  ],
};
/**
 * A waiting reply is identified by the post that it answers: postid is the parent, not the reply
 * itself. The folder also depends on the user.
 */
const REPLIES: CoreCourseActivityTable<WrittenWork<AddonModForumStoredReply>> = {
  table: ADDON_MOD_FORUM_REPLIES_TABLE,
  idColumn: 'forumid',
  getTexts: ({ subject, message }) => [subject, message],
  getFolders: async ({ forumid, postid, userid }, siteId) => [
    await AddonModForumOffline.getReplyFolder(forumid, postid, siteId, userid),
  ],
};

/** Sends discussions, replies and ratings that wait on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModForumSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModForumSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_FORUM_AUTO_SYNCED;
  static readonly MANUAL_SYNCED = ADDON_MOD_FORUM_MANUAL_SYNCED;

  override syncInterval = ADDON_MOD_FORUM_SYNC_INTERVAL;
  protected override componentTranslatableString = 'forum';
  protected override readonly tables = [DISCUSSIONS, REPLIES];

  constructor() {
    super('AddonModForumSyncProvider');
  }

  /** @param force Whether to sync also what was synced a moment ago. */
  async syncAllForums(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all forums', (id) => this.syncForumsOfSite(force, id), siteId);
  }

  // New discussions

  async syncForumDiscussionsIfNeeded(
    forumId: number,
    userId?: number,
    siteId?: string,
  ): Promise<AddonModForumSyncResult | undefined> {
    // Answers undefined if no sync is due, which differs from a sync that found nothing to send.
    // Without userId the user of the current site is taken, so a call for another site has to pass
    // it.
    return (await this.isSyncNeeded(this.getForumSyncId(forumId, userId), siteId))
      ? this.syncForumDiscussions(forumId, userId, siteId)
      : undefined;
  }

  async syncForumDiscussions(
    forumId: number,
    userId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModForumSyncResult> {
    // A userId of 0 also stands for the current user here, unlike in a default parameter, which
    // replaces only undefined.
    const id = userId || CoreSites.getCurrentSiteUserId();
    const syncId = this.getForumSyncId(forumId, id);
    return this.startSync(
      syncId,
      siteId,
      async () => {
        const result: AddonModForumSyncResult = { warnings: [], updated: false };
        // The logs of the activity are sent along. A failure there must not keep the discussions
        // from being sent.
        await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_FORUM_COMPONENT, forumId, siteId));

        const discussions = await AddonModForumOffline.getNewDiscussions(forumId, siteId, id).catch(() => []);
        // Being offline is an error only if something waits. With nothing to send, the sync goes
        // on and notes its time.
        if (discussions.length && !CoreNetwork.isOnline()) throw new CoreError('cannot sync in offline');
        try {
          await this.waitForChanges(
            syncId,
            result,
            sendInTurn(discussions, async ({ timecreated }) => {
              // The list read at the start only tells what to go through. The row is read again
              // just before it is sent, so an edit made during an earlier send is included. The
              // creation time finds it again, as all rows here belong to one forum and user.
              const waiting = await AddonModForumOffline.getNewDiscussions(forumId, siteId, id);
              const discussion = waiting.find((other) => other.timecreated === timecreated);
              // the user may have deleted it meanwhile
              if (discussion) await this.sendDiscussion(discussion, result, siteId);
            }),
            siteId,
          );
        } finally {
          // Also after a failure: the discussions that were sent before it are no longer stored as waiting, so the list
          // has to be read from the site to show them.
          if (result.updated) {
            // An error thrown inside finally would replace the one from the send, so failures are
            // ignored here. The course can be taken from the first row because sendDiscussion
            // marks the result only for a row of this list.
            await CoreUtils.allPromisesIgnoringErrors([
              // the record of the forum contains the number of discussions
              AddonModForum.invalidateForumData(discussions[0].courseid, siteId),
              AddonModForum.invalidateCanAddDiscussion(forumId, siteId),
            ]);
          }
        }
        // Not reached after a failed send, so the old time stays and a failure does not count as a
        // finished sync.
        await CoreUtils.ignoreErrors(this.setSyncTime(syncId, siteId));
        return result;
      },
      ADDON_MOD_FORUM_COMPONENT,
    );
  }

  // Replies

  async syncDiscussionRepliesIfNeeded(
    discussionId: number,
    userId?: number,
    siteId?: string,
  ): Promise<AddonModForumSyncResult | undefined> {
    const isNeeded = await this.isSyncNeeded(this.getDiscussionSyncId(discussionId, userId), siteId);
    return isNeeded ? this.syncDiscussionReplies(discussionId, userId, siteId) : undefined;
  }

  /**
   * Works on the replies of one discussion together. It collects what the user wrote, asks the
   * site once which replies it already has, and only then starts the sends. Whatever throws before
   * the sends leaves the stored replies as they were.
   */
  async syncDiscussionReplies(
    discussionId: number,
    userId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModForumSyncResult> {
    const id = userId || CoreSites.getCurrentSiteUserId();
    const syncId = this.getDiscussionSyncId(discussionId, id);
    return this.startSync(
      syncId,
      siteId,
      async () => {
        const result: AddonModForumSyncResult = { warnings: [], updated: false };
        const replies = await AddonModForumOffline.getDiscussionReplies(discussionId, siteId, id).catch(() => []);
        if (replies.length && !CoreNetwork.isOnline()) throw new CoreError('Cannot sync in offline');

        // Undefined if no reply waits. All replies of a discussion are in the same forum, so the
        // first one is enough.
        const forumId = replies.at(0)?.forumid;
        const written = await Promise.all(
          replies.map(async (reply) => ({ ...(await this.getWritten(reply, siteId)), postid: reply.postid })),
        );
        // With no replies the site isn't asked, so an empty sync also works offline.
        const arrived = written.length ? await findArrivedReplies(discussionId, written, siteId) : undefined;
        try {
          // Promise.all keeps the order, so written[index] belongs to the reply at the same index.
          // What has arrived is looked up by the answered post instead.
          const changes = replies.map((reply, index) =>
            this.sendReply(reply, written[index], arrived?.get(reply.postid), result, siteId),
          );
          // This takes the id of the forum, while the sync itself and its time use the id of the
          // discussion. The background sync keeps warnings about replies under the same forum id.
          // The 0 is used only if there are no replies.
          await this.waitForChanges(this.getForumSyncId(forumId ?? 0, id), result, changes, siteId);
        } finally {
          if (result.updated) {
            await CoreUtils.allPromisesIgnoringErrors([
              forumId && AddonModForum.invalidateDiscussionsList(forumId, siteId),
              AddonModForum.invalidateDiscussionPosts(discussionId, forumId, siteId),
            ]);
          }
        }
        await CoreUtils.ignoreErrors(this.setSyncTime(syncId, siteId));
        return result;
      },
      ADDON_MOD_FORUM_COMPONENT,
    );
  }

  async syncForumReplies(forumId: number, userId?: number, siteId?: string): Promise<AddonModForumSyncResult> {
    const replies = await AddonModForumOffline.getForumReplies(forumId, siteId, userId).catch(() => []);
    if (replies.length && !CoreNetwork.isOnline()) throw new CoreNetworkError();

    // Several replies can wait in one discussion, but it is synced once: replies in discussions 7,
    // 7 and 9 lead to two syncs, for 7 and 9. With no replies the joined result has no warnings
    // and isn't updated.
    const discussionIds = [...new Set(replies.map(({ discussionid }) => discussionid))];
    return joinResults(await Promise.all(discussionIds.map((id) => this.syncDiscussionReplies(id, userId, siteId))));
  }

  // Ratings

  /** Without a forum or a discussion, this syncs the ratings of all of them. */
  async syncRatings(
    cmId?: number,
    discussionId?: number,
    force?: boolean,
    siteId?: string,
  ): Promise<AddonModForumSyncResult> {
    const results = await CoreRatingSync.syncRatings('mod_forum', 'post', 'module', cmId, discussionId, force, siteId);
    return joinResults(
      await Promise.all(
        results.map(async ({ itemSet, updated, warnings }) => {
          const result: AddonModForumSyncResult = { warnings: [], updated: updated.length > 0 };
          // The item set of a rated post is its discussion, so its id can be used to have the
          // posts read again.
          if (result.updated) await AddonModForum.invalidateDiscussionPosts(itemSet.itemSetId, undefined, siteId);
          if (warnings.length) {
            // The forum is needed just for its name and id in the warnings, so it is read only if
            // there are some.
            const forum = await AddonModForum.getForum(itemSet.courseId, itemSet.instanceId, { siteId });
            warnings.forEach((warning) => this.addOfflineDataDeletedWarning(result.warnings, forum.name, warning));
            // With a cmId the caller asked about one forum and gets the warnings in the result.
            // Without one they may concern various forums, so they are also kept for each forum.
            if (!cmId)
              await this.keepSyncWarnings(
                this.getForumSyncId(forum.id, (await CoreSites.getSite(siteId)).getUserId()),
                result.warnings,
                siteId,
              );
          }
          return result;
        }),
      ),
    );
  }

  // What waits

  async deleteNewDiscussion(forumId: number, timeCreated: number, siteId?: string, userId?: number): Promise<void> {
    await Promise.all([
      AddonModForumOffline.deleteNewDiscussion(forumId, timeCreated, siteId, userId),
      AddonModForumHelper.deleteNewDiscussionStoredFiles(forumId, timeCreated, siteId),
    ]);
  }

  /** The user doesn't want to send a discussion any more. */
  async discardNewDiscussion(forumId: number, timeCreated: number): Promise<void> {
    // Discarding in the offline store comes first, as its answer decides about the last step. If
    // an earlier send may have reached the site, removing the local copy is not enough, and a sync
    // has to settle it there.
    const mayBeOnSite = await AddonModForumOffline.discardNewDiscussion(forumId, timeCreated);
    await AddonModForumHelper.deleteNewDiscussionStoredFiles(forumId, timeCreated);
    if (mayBeOnSite) await this.deleteOnSite(this.syncForumDiscussions(forumId));
  }

  /** The user doesn't want to send a reply any more. */
  async discardReply(forumId: number, discussionId: number, postId: number): Promise<void> {
    const mayBeOnSite = await AddonModForumOffline.discardReply(postId);
    await AddonModForumHelper.deleteReplyStoredFiles(forumId, postId);
    if (mayBeOnSite) await this.deleteOnSite(this.syncDiscussionReplies(discussionId));
  }

  async deleteReply(forumId: number, postId: number, siteId?: string, userId?: number): Promise<void> {
    await Promise.all([
      AddonModForumOffline.deleteReply(postId, siteId, userId),
      AddonModForumHelper.deleteReplyStoredFiles(forumId, postId, siteId, userId),
    ]);
  }

  /** To be called before a post of the site is changed or deleted, which may be one that still waits. */
  async clearDoubts({ parentid, discussionid }: AddonModForumPostItem, forumId: number): Promise<void> {
    // Only the first post of a discussion has no parent, and that one may come from a stored
    // discussion. Any other post may come from a stored reply. The sync is passed as a function,
    // so it runs only if clearDoubts calls it.
    if (parentid)
      await clearDoubts(await AddonModForumOffline.getDiscussionReplies(discussionid), () =>
        this.syncDiscussionReplies(discussionid),
      );
    else
      await clearDoubts(await AddonModForumOffline.getNewDiscussions(forumId), () =>
        this.syncForumDiscussions(forumId),
      );
  }

  /**
   * For example forum#12#5 for forum 12 and user 5. The word in front keeps forum 12 apart from
   * discussion 12, and the last part keeps apart users who share a device.
   */
  getForumSyncId(forumId: number, userId = CoreSites.getCurrentSiteUserId()): string {
    return `forum#${forumId}#${userId}`;
  }

  getDiscussionSyncId(discussionId: number, userId = CoreSites.getCurrentSiteUserId()): string {
    return `discussion#${discussionId}#${userId}`;
  }

  /** What does not arrive now waits for the next sync. */
  private async deleteOnSite(sync: Promise<AddonModForumSyncResult>): Promise<void> {
    // A failed sync gives no result, so there is nothing to show and discarding still succeeds.
    // Showing the warnings isn't waited for.
    const result = await CoreUtils.ignoreErrors(sync);
    if (result) void CoreRefusedWork.showWarnings(result.warnings);
  }

  private async syncForumsOfSite(force: boolean, siteId: string): Promise<void> {
    // The rows are read without naming a user, so the syncs below take the user from the row and
    // not from the current site.
    const [discussions, replies] = await Promise.all([
      AddonModForumOffline.getAllNewDiscussions(siteId),
      AddonModForumOffline.getAllReplies(siteId),
    ]);
    // Warnings are kept whether or not anything changed, but the event is triggered only if
    // something was sent or dropped, so pages don't refresh for nothing.
    const tell = async (
      about: Omit<AddonModForumSyncedData, 'warnings'>,
      { updated, warnings }: AddonModForumSyncResult,
    ): Promise<void> => {
      const { forumId, userId } = about;
      // the forum shows them when it is opened
      await this.keepSyncWarnings(this.getForumSyncId(forumId, userId), warnings, siteId);
      if (updated) CoreEvents.trigger(ADDON_MOD_FORUM_AUTO_SYNCED, { ...about, warnings }, siteId);
    };
    await CoreUtils.allPromises([
      ...CoreUtils.uniqueArray(discussions, 'forumid').map(async ({ forumid: forumId, userid: userId }) => {
        // Three discussions waiting in one forum lead to a single call, as it sends the whole
        // list. The answer is undefined when the interval has not passed, and then nobody is told.
        const result = await this.syncUnlessDeleted(forumId, siteId, () =>
          force
            ? this.syncForumDiscussions(forumId, userId, siteId)
            : this.syncForumDiscussionsIfNeeded(forumId, userId, siteId),
        );
        if (result) await tell({ forumId, userId }, result);
      }),
      ...CoreUtils.uniqueArray(replies, 'discussionid').map(
        async ({ forumid: forumId, discussionid: discussionId, userid: userId }) => {
          const result = await this.syncUnlessDeleted(forumId, siteId, () =>
            force
              ? this.syncDiscussionReplies(discussionId, userId, siteId)
              : this.syncDiscussionRepliesIfNeeded(discussionId, userId, siteId),
          );
          if (result) await tell({ forumId, discussionId, userId }, result);
        },
      ),
      this.syncRatings(undefined, undefined, force, siteId),
    ]);
  }

  /**
   * One stored discussion can become several on the site, one for each target group. The row is
   * deleted once every group has either got it or refused it. Any other failure is thrown and
   * leaves the row for the next sync.
   */
  private async sendDiscussion(
    discussion: AddonModForumStoredDiscussion,
    result: AddonModForumSyncResult,
    siteId: string,
  ): Promise<void> {
    const { forumid, courseid, name, subject, message, userid, timecreated } = discussion;
    const groupIds = await this.getTargetGroups(discussion, siteId);
    const written = await this.getWritten(discussion, siteId);
    // Asked before anything is noted or posted. The answer tells for each group whether an earlier
    // send got through although the device never learned of it.
    const arrived = await findArrivedDiscussions(forumid, discussion.groupid, written, siteId);
    // Must be stored before the first request leaves. If the app is closed or the answer is lost,
    // the row still tells the next sync which version may be on the site. Without a message
    // nothing new is posted, so there is nothing to note.
    if (message)
      await AddonModForumOffline.noteSentDiscussion(
        forumid,
        timecreated,
        await beginSending(toVersion(written), siteId),
        siteId,
        userid,
      );
    // With allSettled a refusal by one group doesn't stop the others, and each outcome can be
    // judged afterwards.
    const results = await Promise.allSettled(
      groupIds.map(async (groupId) => {
        // A group that already has the discussion gets an update instead of a second copy. If the
        // message is empty and the group has no such post, nothing is done and the group counts as
        // settled.
        const there = arrived.find((post) => post.groupId === groupId);
        if (there) await bringUpToDate(there, forumid, written, siteId);
        else if (message) {
          const id = await AddonModForum.addNewDiscussionOnline(
            forumid,
            subject,
            message,
            await this.withUploads(discussion, siteId),
            groupId,
            siteId,
          );
          await confirm(ADDON_MOD_FORUM_DISCUSSIONS_TABLE, id, siteId, { timecreated });
        }
      }),
    );
    const failures = results.flatMap((settled) => (settled.status === 'rejected' ? [settled.reason as unknown] : []));
    // An error of the web service is an answer of the site, and repeating the request would bring
    // the same one. Other errors, such as a lost connection, may pass, so they keep the row.
    const unsent = failures.find((error) => !CoreUtils.isWebServiceError(error));
    // With three groups and one refusal, 1 < 3 holds: it has arrived and the refusal is not
    // reported. With three refusals, 3 < 3 fails and the first error is reported. With no groups
    // at all, 0 < 0 fails too and the general text is used, as there is no error to show.
    const hasArrived = failures.length < results.length;
    result.updated ||= hasArrived;
    // the next sync sends it to the groups that are left
    if (unsent) throw unsent;

    // the site may well refuse some of the groups, as not all of them are open to the user
    const failure = hasArrived
      ? undefined
      : (failures[0] ?? Translate.instant('addon.mod_forum.cannotadddiscussionall'));
    if (failure) {
      // Has to be finished before the deletion below, which removes the row and the files that are
      // described here. The course id stands in if the row has no name.
      await this.keepRefusedWork(
        result.warnings,
        name || String(courseid),
        failure,
        await describeWork(DISCUSSIONS, discussion, siteId),
      );
    }
    // Also true if all groups refused it: the row goes away, so lists that show it are out of
    // date.
    result.updated = true;
    await this.deleteNewDiscussion(forumid, timecreated, siteId, userid);
  }

  private async getTargetGroups(
    { courseid, forumid, groupid }: AddonModForumStoredDiscussion,
    siteId: string,
  ): Promise<number[]> {
    // A discussion for all groups is stored once, and its groups are looked up only when it is
    // sent. The list may be empty, which sendDiscussion treats as a refusal.
    if (groupid !== ADDON_MOD_FORUM_ALL_GROUPS) return [groupid];
    const { cmid } = await AddonModForum.getForumById(courseid, forumid, { siteId });
    return (await CoreGroups.getActivityAllowedGroups(cmid, undefined, siteId)).groups.map(({ id }) => id);
  }

  /** @param arrived The post that it has become, if the site has got it before. */
  private async sendReply(
    reply: AddonModForumStoredReply,
    written: AddonModForumWrittenItem,
    arrived: AddonModForumArrivedPost | undefined,
    result: AddonModForumSyncResult,
    siteId: string,
  ): Promise<void> {
    const { forumid, discussionid, postid, name, subject, message, userid } = reply;
    const waiting = await AddonModForumOffline.getDiscussionReplies(discussionid, siteId, userid);
    // the user has deleted the reply while the site was being asked
    if (!waiting.some((other) => other.postid === postid)) return;
    // Noted before the request, as for discussions, so a lost answer doesn't lead to a second
    // reply.
    if (message)
      await AddonModForumOffline.noteSentReply(postid, await beginSending(toVersion(written), siteId), siteId, userid);
    // Sending and deleting are passed as functions and run when sendChange calls them. The
    // description is awaited before sendChange starts, so it is made while the row and its files
    // still exist.
    await this.sendChange(
      result,
      name,
      async () => {
        // Nothing happens if the message is empty and the reply never arrived, as there is nothing
        // to post or change.
        if (arrived) await bringUpToDate(arrived, forumid, written, siteId);
        else if (message)
          await AddonModForum.replyPostOnline(postid, subject, message, await this.withUploads(reply, siteId), siteId);
      },
      () => this.deleteReply(forumid, postid, siteId, userid),
      await describeWork(REPLIES, reply, siteId),
    );
  }

  /** Sends the files of an item. Answers its options with the draft area in which they are. */
  private async withUploads(
    item: AddonModForumStoredDiscussion | AddonModForumStoredReply,
    siteId: string,
  ): Promise<AddonModForumPostOptions> {
    const { forumid, options } = item;
    // Only an object lists files to upload. Anything else is passed on unchanged, without an
    // upload.
    if (typeof options.attachmentsid !== 'object') return options;
    const files = await this.getFiles(item, siteId);
    // A copy, so the item keeps its list of files. That list is needed again for the next group,
    // for the description of refused work or for another try.
    return {
      ...options,
      attachmentsid: await CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_FORUM_COMPONENT, forumid, siteId),
    };
  }

  private async getWritten(
    item: AddonModForumStoredDiscussion | AddonModForumStoredReply,
    siteId: string,
  ): Promise<AddonModForumWrittenItem> {
    const { userid, subject, message, timecreated } = item;
    // Besides the current text and files this holds the versions noted by earlier sends, with
    // which a post on the site can be recognised even if the user has edited the row since.
    return { userid, subject, message, timecreated, files: await this.getFiles(item, siteId), sent: getSent(item) };
  }

  private async getFiles(
    item: AddonModForumStoredDiscussion | AddonModForumStoredReply,
    siteId: string,
  ): Promise<CoreFileEntry[]> {
    const {
      forumid,
      userid,
      timecreated,
      options: { attachmentsid: stored },
    } = item;
    if (typeof stored !== 'object') return [];
    // The folder is read only if the item says that it has files on the device. Only replies have
    // a postid, which decides whose folder it is.
    const waiting = stored.offline
      ? await CoreUtils.ignoreErrors(
          'postid' in item
            ? AddonModForumHelper.getReplyStoredFiles(forumid, item.postid, siteId, userid)
            : AddonModForumHelper.getNewDiscussionStoredFiles(forumid, timecreated, siteId),
          [],
        )
      : [];
    // Files already on the site come first, then those from the device. Both are needed, as the
    // upload is given the complete list.
    return [...stored.online, ...waiting];
  }
}

export const AddonModForumSync = makeSingletonProxy(AddonModForumSyncProvider);

/**
 * Updated as soon as one of the results is. It stands after the class but is used only when a sync
 * runs, and by then the module has been loaded.
 */
const joinResults = (results: AddonModForumSyncResult[]): AddonModForumSyncResult => ({
  warnings: results.flatMap(({ warnings }) => warnings),
  updated: results.some(({ updated }) => updated),
});
