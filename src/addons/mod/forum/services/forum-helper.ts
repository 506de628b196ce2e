import { Injectable } from '@angular/core';
import {
  beginSending,
  confirm,
  hasSameWords,
  isWaitingAlready,
  joinSent,
  namesOf,
  type Sent,
  withSent,
} from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { type CoreWaitingRow, storeRows } from '@/core/classes/waiting-row';
import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreFile, type FileEntry } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { ADDON_MOD_FORUM_ALL_GROUPS, ADDON_MOD_FORUM_COMPONENT } from '../constants';
import type {
  AddonModForumDiscussionItem,
  AddonModForumOriginalData,
  AddonModForumPostItem,
  AddonModForumPostOptions,
  AddonModForumPostVersion,
  AddonModForumRecord,
} from '../types';
import { ADDON_MOD_FORUM_DISCUSSIONS_TABLE, type AddonModForumStoredReply } from './database';
import { AddonModForum } from './forum';
import { AddonModForumOffline } from './forum-offline';

/** What a form of the forum holds, as far as it matters whether that has changed. */
type PostData = Pick<AddonModForumOriginalData, 'subject' | 'message' | 'isprivatereply'> & { files?: CoreFileEntry[] };

/** Operations that involve both the site and the device: new discussions, files, and posts that wait. */
@Injectable({ providedIn: 'root' })
export class AddonModForumHelperProvider {
  /**
   * Adds a discussion, in each of some groups. Answers the ids of those that the site has taken, or null when it waits
   * on the device.
   *
   * @param timeCreated In milliseconds: that of the stored discussion which is sent again, or now.
   * @param useArrived Looks for what the site has got of it without an answer, and changes that to this version. Answers
   * the ids of those discussions.
   * @param sentBefore What was sent of it without an answer. It stays with the discussion while that is sent again.
   */
  async addNewDiscussion(
    forumId: number,
    name: string,
    courseId: number,
    subject: string,
    message: string,
    attachments?: CoreFileEntry[],
    options?: AddonModForumPostOptions,
    groupIds?: number[],
    timeCreated = 0,
    siteId = CoreSites.getCurrentSiteId(),
    useArrived?: () => Promise<number[]>,
    sentBefore?: Sent<AddonModForumPostVersion>,
  ): Promise<number[] | null> {
    const groups = groupIds?.length ? groupIds : [0];
    const time = timeCreated || Date.now();
    const files = attachments ?? [];
    let stored: CoreFileUploaderStoreFilesResult | undefined;
    const makeRows = async (sent?: Sent<AddonModForumPostVersion>): Promise<CoreWaitingRow[]> => {
      if (files.length) stored ??= await this.storeNewDiscussionFiles(forumId, time, files, siteId);
      const row = await AddonModForumOffline.toDiscussionRow(
        forumId,
        name,
        courseId,
        subject,
        message,
        { ...options, ...(stored && { attachmentsid: stored }) },
        groups.length > 1 ? ADDON_MOD_FORUM_ALL_GROUPS : groups[0],
        // with the same time, it replaces the stored discussion that is being sent again
        time,
        siteId,
      );
      return [withSent(row, sent)];
    };
    const others = (await AddonModForumOffline.getNewDiscussions(forumId, siteId)).filter(
      ({ timecreated }) => timecreated !== time,
    );
    if (!CoreNetwork.isOnline() || isWaitingAlready(others, (other) => hasSameWords(other.message, message))) {
      await storeRows(await makeRows(sentBefore));
      return null;
    }

    const send = async (wait: () => Promise<void>): Promise<number[] | null> => {
      const leaveWaiting = (): Promise<null> => wait().then(() => null);
      let draftIds: number[] = [];
      try {
        const arrived = await useArrived?.();
        // the next sync sends it to the groups that are left
        if (arrived?.length) return arrived.length < groups.length ? await leaveWaiting() : arrived;
        // each discussion needs a draft area of its own
        if (files.length) draftIds = await Promise.all(groups.map(() => this.uploadFiles(forumId, files, siteId)));
      } catch (error) {
        if (CoreUtils.isWebServiceError(error)) throw error;
        return leaveWaiting(); // also if the site can't be asked, or the discussion could be there twice
      }
      if (!CoreNetwork.isOnline()) return leaveWaiting(); // the connection may go while the files are sent

      const results = await Promise.allSettled(
        groups.map((groupId, index) =>
          AddonModForum.addNewDiscussionOnline(
            forumId,
            subject,
            message,
            { ...options, ...(files.length && { attachmentsid: draftIds[index] }) },
            groupId,
            siteId,
          ),
        ),
      );
      const ids = results.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []));
      for (const id of ids) await confirm(ADDON_MOD_FORUM_DISCUSSIONS_TABLE, id, siteId, { timecreated: time });
      if (ids.length) {
        if (timeCreated)
          await CoreUtils.ignoreErrors(AddonModForumOffline.deleteNewDiscussion(forumId, timeCreated, siteId));
        return ids;
      }

      const failures = results.flatMap((result) => (result.status === 'rejected' ? [result.reason as unknown] : []));
      const failure =
        failures.find((error) => CoreUtils.isWebServiceError(error)) ?? (files.length ? failures[0] : undefined);
      if (failure) throw failure;
      return leaveWaiting();
    };
    const sent = joinSent(sentBefore, await beginSending({ subject, message, files: namesOf(files) }, siteId));
    try {
      return await CoreOutbox.keepWhile(siteId, () => makeRows(sent), send);
    } finally {
      // the site has the files, or the form still has them: if nothing waits, nothing needs their copies
      if (files.length && (await CoreUtils.promiseFails(AddonModForumOffline.getNewDiscussion(forumId, time, siteId))))
        await this.deleteNewDiscussionStoredFiles(forumId, time, siteId);
    }
  }

  /** Shows a reply that waits on the device among the posts of its discussion. */
  async convertOfflineReplyToOnline(
    reply: AddonModForumStoredReply,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModForumPostItem> {
    const { postid, discussionid, forumid, courseid, subject, message, options, userid, timecreated } = reply;
    const attachments: CoreFileEntry[] = [];
    const stored = typeof options.attachmentsid === 'object' ? options.attachmentsid : undefined;
    const [user] = await Promise.all([
      CoreUtils.ignoreErrors(CoreUser.getProfile(userid, courseid, true, siteId)),
      (async () => {
        attachments.push(...(stored?.online ?? []));
        if (stored?.offline) attachments.push(...(await this.getReplyStoredFiles(forumid, postid, siteId, userid)));
      })(),
    ]);
    return {
      id: -timecreated,
      discussionid,
      parentid: postid,
      hasparent: !!postid,
      author: { id: userid, ...(user && { fullname: user.fullname, urls: { profileimage: user.profileimageurl } }) },
      timecreated: false,
      subject: CoreTextUtils.escapeHTML(subject),
      message,
      attachments,
      attachment: attachments.length ? 1 : 0,
      capabilities: { reply: false },
      unread: false,
      isprivatereply: !!options.private,
      tags: [],
    };
  }

  async getDiscussionById(
    forumId: number,
    cmId: number,
    discussionId: number,
    siteId?: string,
  ): Promise<AddonModForumDiscussionItem> {
    for (let page = 0; ; page++) {
      const { discussions, canLoadMore } = await AddonModForum.getDiscussions(forumId, { cmId, page, siteId });
      const found = discussions.find(({ discussion }) => discussion === discussionId);
      if (found) return found;
      if (!canLoadMore) throw new CoreError('Discussion not found');
    }
  }

  // Dates

  isCutoffDateReached({ cutoffdate = 0 }: AddonModForumRecord): boolean {
    return cutoffdate > 0 && cutoffdate < CoreSiteClock.timestamp();
  }

  isDueDateReached({ duedate = 0 }: AddonModForumRecord): boolean {
    return duedate > 0 && duedate < CoreSiteClock.timestamp();
  }

  /** @param includeDueDates False where the dates are told elsewhere. */
  getAvailabilityMessage(forum: AddonModForumRecord, includeDueDates = true): string | null {
    if (this.isCutoffDateReached(forum)) return Translate.instant('addon.mod_forum.cutoffdatereached');
    if (!includeDueDates || !forum.duedate || forum.duedate < 0) return null;
    const key = this.isDueDateReached(forum) ? 'addon.mod_forum.thisforumisdue' : 'addon.mod_forum.thisforumhasduedate';
    return Translate.instant(key, { $a: CoreTimeUtils.userDate(forum.duedate * 1000) });
  }

  /** @param original The form as it was opened. Without a subject, it was not. */
  hasPostDataChanged(post: PostData, original?: PostData): boolean {
    if (!original || (original.subject ?? undefined) === undefined) return false;
    return (
      post.subject !== original.subject ||
      !isSameText(original.message, post.message) ||
      !!post.isprivatereply !== !!original.isprivatereply ||
      CoreFileUploader.areFileListDifferent(post.files ?? [], original.files ?? [])
    );
  }

  // Files

  async getNewDiscussionStoredFiles(forumId: number, timeCreated: number, siteId?: string): Promise<FileEntry[]> {
    return CoreFileUploader.getStoredFiles(
      await AddonModForumOffline.getNewDiscussionFolder(forumId, timeCreated, siteId),
    );
  }

  async getReplyStoredFiles(forumId: number, postId: number, siteId?: string, userId?: number): Promise<FileEntry[]> {
    return CoreFileUploader.getStoredFiles(await AddonModForumOffline.getReplyFolder(forumId, postId, siteId, userId));
  }

  async storeNewDiscussionFiles(
    forumId: number,
    timeCreated: number,
    files: CoreFileEntry[],
    siteId?: string,
  ): Promise<CoreFileUploaderStoreFilesResult> {
    return CoreFileUploader.storeFilesToUpload(
      await AddonModForumOffline.getNewDiscussionFolder(forumId, timeCreated, siteId),
      files,
    );
  }

  async storeReplyFiles(
    forumId: number,
    postId: number,
    files: CoreFileEntry[],
    siteId?: string,
    userId?: number,
  ): Promise<CoreFileUploaderStoreFilesResult> {
    return CoreFileUploader.storeFilesToUpload(
      await AddonModForumOffline.getReplyFolder(forumId, postId, siteId, userId),
      files,
    );
  }

  /** Answers the id of the draft area, or what is stored. */
  async uploadOrStoreNewDiscussionFiles(
    forumId: number,
    timeCreated: number,
    files: CoreFileEntry[],
    offline: boolean,
    siteId?: string,
  ): Promise<CoreFileUploaderStoreFilesResult | number> {
    return offline
      ? this.storeNewDiscussionFiles(forumId, timeCreated, files, siteId)
      : this.uploadFiles(forumId, files, siteId);
  }

  /** Answers the id of the draft area, or what is stored. */
  async uploadOrStoreReplyFiles(
    forumId: number,
    postId: number,
    files: CoreFileEntry[],
    offline: boolean,
    siteId?: string,
    userId?: number,
  ): Promise<CoreFileUploaderStoreFilesResult | number> {
    return offline
      ? this.storeReplyFiles(forumId, postId, files, siteId, userId)
      : this.uploadFiles(forumId, files, siteId);
  }

  async deleteNewDiscussionStoredFiles(forumId: number, timeCreated: number, siteId?: string): Promise<void> {
    const folder = await AddonModForumOffline.getNewDiscussionFolder(forumId, timeCreated, siteId);
    // this fails if there is no folder, as most posts have no files
    await CoreUtils.ignoreErrors(CoreFile.removeDir(folder));
  }

  async deleteReplyStoredFiles(forumId: number, postId: number, siteId?: string, userId?: number): Promise<void> {
    const folder = await AddonModForumOffline.getReplyFolder(forumId, postId, siteId, userId);
    // this fails if there is no folder, as most posts have no files
    await CoreUtils.ignoreErrors(CoreFile.removeDir(folder));
  }

  private uploadFiles(forumId: number, files: CoreFileEntry[], siteId?: string): Promise<number> {
    return CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_FORUM_COMPONENT, forumId, siteId);
  }
}

export const AddonModForumHelper = makeSingletonProxy(AddonModForumHelperProvider);
