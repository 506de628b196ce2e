import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreCourseActivitySyncBaseProvider } from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreRatingSync } from '@/core/features/rating/services/rating-sync';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreGroups } from '@/core/services/groups';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_FORUM_ALL_GROUPS, ADDON_MOD_FORUM_AUTO_SYNCED, ADDON_MOD_FORUM_COMPONENT, ADDON_MOD_FORUM_MANUAL_SYNCED,
  ADDON_MOD_FORUM_SYNC_INTERVAL,
} from '../constants';
import type { AddonModForumPostOptions } from '../types';
import type { AddonModForumStoredDiscussion, AddonModForumStoredReply } from './database';
import { AddonModForum } from './forum';
import { AddonModForumHelper } from './forum-helper';
import { AddonModForumOffline } from './forum-offline';

export interface AddonModForumSyncResult {
  warnings: string[];
  /** Whether something was sent, or dropped. */
  updated: boolean;
}

/** Sends discussions, replies and ratings that wait on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModForumSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModForumSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_FORUM_AUTO_SYNCED;
  static readonly MANUAL_SYNCED = ADDON_MOD_FORUM_MANUAL_SYNCED;

  override syncInterval = ADDON_MOD_FORUM_SYNC_INTERVAL;
  protected override componentTranslatableString = 'forum';

  constructor() {
    super('AddonModForumSyncProvider');
  }

  /** @param force Whether to sync also what was synced a moment ago. */
  async syncAllForums(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all forums', (id) => this.syncForumsOfSite(force, id), siteId);
  }

  // New discussions

  async syncForumDiscussionsIfNeeded(forumId: number, userId?: number, siteId?: string): Promise<AddonModForumSyncResult | undefined> {
    return await this.isSyncNeeded(this.getForumSyncId(forumId, userId), siteId) ? this.syncForumDiscussions(forumId, userId, siteId) : undefined;
  }

  async syncForumDiscussions(forumId: number, userId?: number, siteId = CoreSites.getCurrentSiteId()): Promise<AddonModForumSyncResult> {
    const id = userId || CoreSites.getCurrentSiteUserId();
    const syncId = this.getForumSyncId(forumId, id);
    return this.startSync(syncId, siteId, async () => {
      const result: AddonModForumSyncResult = { warnings: [], updated: false };
      await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_FORUM_COMPONENT, forumId, siteId));

      const discussions = await AddonModForumOffline.getNewDiscussions(forumId, siteId, id).catch(() => []);
      if (discussions.length && !CoreNetwork.isOnline()) throw new CoreError('cannot sync in offline');
      try {
        await CoreUtils.allPromises(discussions.map((discussion) => this.sendDiscussion(discussion, result, siteId)));
      } finally {
        // also after a failure: what was sent is no longer on the device, and should be seen
        if (result.updated) {
          await CoreUtils.allPromisesIgnoringErrors([
            AddonModForum.invalidateDiscussionsList(forumId, siteId), AddonModForum.invalidateCanAddDiscussion(forumId, siteId),
          ]);
        }
      }
      await CoreUtils.ignoreErrors(this.setSyncTime(syncId, siteId));
      return result;
    }, ADDON_MOD_FORUM_COMPONENT);
  }

  // Replies

  async syncDiscussionRepliesIfNeeded(discussionId: number, userId?: number, siteId?: string): Promise<AddonModForumSyncResult | undefined> {
    const isNeeded = await this.isSyncNeeded(this.getDiscussionSyncId(discussionId, userId), siteId);
    return isNeeded ? this.syncDiscussionReplies(discussionId, userId, siteId) : undefined;
  }

  async syncDiscussionReplies(discussionId: number, userId?: number, siteId = CoreSites.getCurrentSiteId()): Promise<AddonModForumSyncResult> {
    const id = userId || CoreSites.getCurrentSiteUserId();
    const syncId = this.getDiscussionSyncId(discussionId, id);
    return this.startSync(syncId, siteId, async () => {
      const result: AddonModForumSyncResult = { warnings: [], updated: false };
      const replies = await AddonModForumOffline.getDiscussionReplies(discussionId, siteId, id).catch(() => []);
      if (replies.length && !CoreNetwork.isOnline()) throw new CoreError('Cannot sync in offline');

      const forumId = replies.at(0)?.forumid;
      try {
        await CoreUtils.allPromises(replies.map((reply) => this.sendReply(reply, result, siteId)));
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
    }, ADDON_MOD_FORUM_COMPONENT);
  }

  async syncForumReplies(forumId: number, userId?: number, siteId?: string): Promise<AddonModForumSyncResult> {
    const replies = await AddonModForumOffline.getForumReplies(forumId, siteId, userId).catch(() => []);
    if (replies.length && !CoreNetwork.isOnline()) throw new CoreNetworkError();

    const discussionIds = [...new Set(replies.map(({ discussionid }) => discussionid))];
    return joinResults(await Promise.all(discussionIds.map((id) => this.syncDiscussionReplies(id, userId, siteId))));
  }

  // Ratings

  /** What is not given stands for all. */
  async syncRatings(cmId?: number, discussionId?: number, force?: boolean, siteId?: string): Promise<AddonModForumSyncResult> {
    const results = await CoreRatingSync.syncRatings('mod_forum', 'post', 'module', cmId, discussionId, force, siteId);
    return joinResults(await Promise.all(results.map(async ({ itemSet, updated, warnings }) => {
      const result: AddonModForumSyncResult = { warnings: [], updated: updated.length > 0 };
      if (result.updated) await AddonModForum.invalidateDiscussionPosts(itemSet.itemSetId, undefined, siteId);
      if (warnings.length) {
        const { name } = await AddonModForum.getForum(itemSet.courseId, itemSet.instanceId, { siteId });
        warnings.forEach((warning) => this.addOfflineDataDeletedWarning(result.warnings, name, warning));
      }
      return result;
    })));
  }

  // What waits

  async deleteNewDiscussion(forumId: number, timeCreated: number, siteId?: string, userId?: number): Promise<void> {
    await Promise.all([
      AddonModForumOffline.deleteNewDiscussion(forumId, timeCreated, siteId, userId),
      AddonModForumHelper.deleteNewDiscussionStoredFiles(forumId, timeCreated, siteId),
    ]);
  }

  async deleteReply(forumId: number, postId: number, siteId?: string, userId?: number): Promise<void> {
    await Promise.all([
      AddonModForumOffline.deleteReply(postId, siteId, userId),
      AddonModForumHelper.deleteReplyStoredFiles(forumId, postId, siteId, userId),
    ]);
  }

  getForumSyncId(forumId: number, userId = CoreSites.getCurrentSiteUserId()): string {
    return `forum#${forumId}#${userId}`;
  }

  getDiscussionSyncId(discussionId: number, userId = CoreSites.getCurrentSiteUserId()): string {
    return `discussion#${discussionId}#${userId}`;
  }

  private async syncForumsOfSite(force: boolean, siteId: string): Promise<void> {
    const [discussions, replies] = await Promise.all([
      AddonModForumOffline.getAllNewDiscussions(siteId), AddonModForumOffline.getAllReplies(siteId),
    ]);
    await CoreUtils.allPromises([
      ...CoreUtils.uniqueArray(discussions, 'forumid').map(async ({ forumid: forumId, userid: userId }) => {
        const result = await (force ? this.syncForumDiscussions(forumId, userId, siteId) : this.syncForumDiscussionsIfNeeded(forumId, userId, siteId));
        if (result?.updated) CoreEvents.trigger(ADDON_MOD_FORUM_AUTO_SYNCED, { forumId, userId, warnings: result.warnings }, siteId);
      }),
      ...CoreUtils.uniqueArray(replies, 'discussionid').map(async ({ forumid: forumId, discussionid: discussionId, userid: userId }) => {
        const result = await (
          force ? this.syncDiscussionReplies(discussionId, userId, siteId) : this.syncDiscussionRepliesIfNeeded(discussionId, userId, siteId)
        );
        if (result?.updated) CoreEvents.trigger(ADDON_MOD_FORUM_AUTO_SYNCED, { forumId, discussionId, userId, warnings: result.warnings }, siteId);
      }),
      this.syncRatings(undefined, undefined, force, siteId),
    ]);
  }

  private async sendDiscussion(discussion: AddonModForumStoredDiscussion, result: AddonModForumSyncResult, siteId: string): Promise<void> {
    const { forumid, courseid, name, subject, message, userid, timecreated } = discussion;
    const groupIds = await this.getTargetGroups(discussion, siteId);
    const results = await Promise.allSettled(groupIds.map(async (groupId) => AddonModForum.addNewDiscussionOnline(
      forumid, subject, message, await this.withUploads(discussion, siteId), groupId, siteId,
    )));
    const failures = results.flatMap((settled) => settled.status === 'rejected' ? [settled.reason as unknown] : []);
    const unsent = failures.find((error) => !CoreUtils.isWebServiceError(error));
    const hasArrived = failures.length < results.length;
    if (unsent && !hasArrived) throw unsent;

    // The site may well refuse some of the groups, as not all of them are open to the user. Anything else has to be told.
    const failure = unsent ?? (hasArrived ? undefined : failures[0] ?? Translate.instant('addon.mod_forum.cannotadddiscussionall') as string);
    if (failure) this.addOfflineDataDeletedWarning(result.warnings, name || String(courseid), failure);
    result.updated = true;
    await this.deleteNewDiscussion(forumid, timecreated, siteId, userid);
  }

  private async getTargetGroups({ courseid, forumid, groupid }: AddonModForumStoredDiscussion, siteId: string): Promise<number[]> {
    if (groupid !== ADDON_MOD_FORUM_ALL_GROUPS) return [groupid];
    const { cmid } = await AddonModForum.getForumById(courseid, forumid, { siteId });
    return (await CoreGroups.getActivityAllowedGroups(cmid, undefined, siteId)).groups.map(({ id }) => id);
  }

  private async sendReply(reply: AddonModForumStoredReply, result: AddonModForumSyncResult, siteId: string): Promise<void> {
    const { forumid, postid, name, subject, message, userid } = reply;
    await this.sendChange(
      result, name,
      async () => AddonModForum.replyPostOnline(postid, subject, message, await this.withUploads(reply, siteId), siteId),
      () => this.deleteReply(forumid, postid, siteId, userid),
    );
  }

  /** Sends the files of an item. Answers its options with the draft area in which they are. */
  private async withUploads(
    item: AddonModForumStoredDiscussion | AddonModForumStoredReply, siteId: string,
  ): Promise<AddonModForumPostOptions> {
    const { forumid, userid, timecreated, options } = item;
    const { attachmentsid: stored } = options;
    if (typeof stored !== 'object') return options;

    const files: CoreFileEntry[] = [...stored.online];
    if (stored.offline) {
      files.push(...await CoreUtils.ignoreErrors('postid' in item
        ? AddonModForumHelper.getReplyStoredFiles(forumid, item.postid, siteId, userid)
        : AddonModForumHelper.getNewDiscussionStoredFiles(forumid, timecreated, siteId), []));
    }
    return { ...options, attachmentsid: await CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_FORUM_COMPONENT, forumid, siteId) };
  }
}

export const AddonModForumSync = makeSingletonProxy(AddonModForumSyncProvider);

const joinResults = (results: AddonModForumSyncResult[]): AddonModForumSyncResult =>
  ({ warnings: results.flatMap(({ warnings }) => warnings), updated: results.some(({ updated }) => updated) });
