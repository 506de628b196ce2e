/*
 * Sends changes to discussions and posts to a site, and brings the stored answers in line where it
 * can. New discussions, replies, edits and deletions first go to the web service; only after it
 * has answered are the cached lists or posts altered, under the same keys that the reading side
 * uses. Edits and deletions also invalidate the posts beforehand, in case the answer gets lost. A
 * reply may instead be kept as a row on the device, while the other changes need the site.
 * Locking, pinning and starring send a target state and leave the cache alone.
 */
import { Injectable } from '@angular/core';
import { confirm, withSent } from '@/core/classes/arrived';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { trySending } from '@/core/classes/send-or-store';
import { invalidate, invalidateStartingWith, updateStored } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import {
  ADDON_MOD_FORUM_COMPONENT,
  ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE,
  AddonModForumSortOrder,
} from '../../constants';
import type { AddonModForumDiscussionItem, AddonModForumPostOptions, AddonModForumWSPost } from '../../types';
import { ADDON_MOD_FORUM_REPLIES_TABLE } from '../database';
import { AddonModForumOffline } from '../forum-offline';
import { getDiscussionPostsCacheKey, getDiscussionsListCacheKey, getDiscussionsListCommonCacheKey } from './cache-keys';

/** What the site is told about forums. */
@Injectable({ providedIn: 'root' })
export class AddonModForumWrites {
  /** @param groupId 0 for forums without groups. */
  async addNewDiscussionOnline(
    forumId: number,
    subject: string,
    message: string,
    options?: AddonModForumPostOptions,
    groupId = 0,
    siteId?: string,
  ): Promise<number> {
    const site = await CoreSites.getSite(siteId);
    // Spreading 0 adds nothing, so groupid is sent only when it differs from 0; a negative id is
    // sent too.
    const { discussionid } = await site.write<{ discussionid: number }>(
      'mod_forum_add_discussion',
      {
        forumid: forumId,
        subject,
        message,
        options: toWSOptions(options),
        ...(groupId && { groupid: groupId }),
      },
      { membersExpected: { discussionid: 'number' } },
    );
    // Goes by the common start of the keys, so lists of this forum in various orders, groups and
    // pages are covered. Errors are ignored because the discussion exists by now, and a rejection
    // would look as if it had not been created.
    await CoreUtils.ignoreErrors(invalidateStartingWith(getDiscussionsListCommonCacheKey(forumId), siteId));
    // The site is sent the subject as typed, while the stored copy holds it escaped, so that a
    // typed < stays text when shown as HTML.
    const written = { subject: CoreTextUtils.escapeHTML(subject), message, groupid: groupId };
    await addToStored(forumId, describeNew(discussionid, written, !!options?.discussionpinned, site), site.getId());
    return discussionid;
  }

  /**
   * Answers whether the reply was sent; else it waits on the device.
   *
   * @param allowOffline Whether it may wait.
   */
  async replyPost(
    postId: number,
    discussionId: number,
    forumId: number,
    name: string,
    courseId: number,
    subject: string,
    message: string,
    options?: AddonModForumPostOptions,
    siteId = CoreSites.getCurrentSiteId(),
    allowOffline = false,
  ): Promise<boolean> {
    // Only the wiring is here: trySending gets one callback that sends, one that builds the row to
    // keep, and one that deletes it. They all use the same siteId, fixed at the start, so a change
    // of the current site in between doesn't mix them up.
    return trySending({
      siteId,
      // replies with files are never stored by this method, so there are none to compare later
      version: { subject, message, files: '' },
      isOnlineOnly: !allowOffline,
      // Sending goes through replyPostOnline, so the stored posts are updated the same way as for
      // a direct call.
      send: () => this.replyPostOnline(postId, subject, message, options, siteId),
      rows: async (sent) => {
        // A row needs its forum. Without a forum id the reply can't be kept, and the caller gets a
        // network error instead of a reply that seems stored.
        if (!forumId) throw new CoreNetworkError();
        const row = await AddonModForumOffline.toReplyRow(
          postId,
          discussionId,
          forumId,
          name,
          courseId,
          subject,
          message,
          options,
          siteId,
        );
        return withSent(row, sent);
      },
      // The row is found by the post that is answered and the site, not by an id of the reply.
      forget: () => AddonModForumOffline.deleteReply(postId, siteId),
    });
  }

  async replyPostOnline(
    postId: number,
    subject: string,
    message: string,
    options?: AddonModForumPostOptions,
    siteId?: string,
  ): Promise<number> {
    const site = await CoreSites.getSite(siteId);
    const { postid, post } = await site.write<{ postid: number; post?: AddonModForumWSPost }>(
      'mod_forum_add_discussion_post',
      {
        postid: postId,
        subject,
        message,
        options: toWSOptions(options),
      },
      { membersExpected: { postid: 'number' } },
    );
    // Comes right after the site has named the new post, and before the cache is touched, so the
    // id is noted even if the update of the stored posts fails.
    await confirm(ADDON_MOD_FORUM_REPLIES_TABLE, postid, siteId);
    // Some answers carry only the id; the stored posts are then left as they are. The post goes in
    // front untranslated, since the cache holds the posts as the site sent them, and readers sort
    // for themselves.
    if (post) await updateStoredPosts(post.discussionid, (posts) => [post, ...posts], siteId);
    return postid;
  }

  /** @param discussionId With it, the change is also in the stored posts. */
  async updatePost(
    postId: number,
    subject: string,
    message: string,
    options?: AddonModForumPostOptions,
    siteId?: string,
    discussionId?: number,
  ): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    // Has to come before the write. Placed after it, a request that reaches the site but loses its
    // answer would leave the old posts valid.
    if (discussionId) await expectChange(discussionId, siteId);
    const answer = await site.write<{ status?: boolean } | null>('mod_forum_update_discussion_post', {
      postid: postId,
      subject,
      message,
      options: toWSOptions(options),
    });
    // A refusal is told by false, not by an error. The stored texts stay unchanged in that case,
    // though the posts have already been invalidated.
    if (!answer?.status) return false;
    const change = { subject: CoreTextUtils.escapeHTML(subject), message };
    // Builds a new list in which only the edited post is replaced by a copy. If the id isn't in
    // the stored posts, their contents stay the same.
    const update = (posts: AddonModForumWSPost[]): AddonModForumWSPost[] =>
      posts.map((post) => (post.id === postId ? { ...post, ...change } : post));
    if (discussionId) await updateStoredPosts(discussionId, update, siteId);
    return true;
  }

  /** @param discussionId With it, the post is also deleted from the stored ones. */
  async deletePost(
    postId: number,
    siteId?: string,
    discussionId?: number,
  ): Promise<{ status: boolean; warnings?: CoreWSExternalWarning[] }> {
    const site = await CoreSites.getSite(siteId);
    if (discussionId) await expectChange(discussionId, siteId);
    const answer = await site.write<{ status: boolean; warnings?: CoreWSExternalWarning[] }>(
      'mod_forum_delete_post',
      { postid: postId },
      { membersExpected: { status: 'boolean' } },
    );
    // A refused deletion leaves the post in the stored list. The answer is returned either way, so
    // callers must check status and can show the warnings.
    if (answer.status && discussionId)
      await updateStoredPosts(discussionId, (posts) => posts.filter(({ id }) => id !== postId), siteId);
    return answer;
  }

  async setLockState(
    forumId: number,
    discussionId: number,
    locked: boolean,
    siteId?: string,
  ): Promise<{ locked: boolean }> {
    const site = await CoreSites.getSite(siteId);
    // the site counts 1 for an open discussion, and 0 for a locked one
    const targetstate = locked ? 0 : 1;
    return site.write('mod_forum_set_lock_state', { forumid: forumId, discussionid: discussionId, targetstate });
  }

  async setPinState(discussionId: number, pinned: boolean, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // Here 1 means pinned, so the numbers run the other way round than for locking.
    await site.write('mod_forum_set_pin_state', { discussionid: discussionId, targetstate: pinned ? 1 : 0 });
  }

  async toggleFavouriteState(discussionId: number, starred: boolean, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // Sets the given state and doesn't flip the present one, so repeating the call with the same
    // value asks for the same result.
    await site.write('mod_forum_toggle_favourite_state', { discussionid: discussionId, targetstate: starred });
  }

  logView(forumId: number, siteId?: string): Promise<void> {
    return CoreCourseLogHelper.log(
      'mod_forum_view_forum',
      { forumid: forumId },
      ADDON_MOD_FORUM_COMPONENT,
      forumId,
      siteId,
    );
  }

  logDiscussionView(discussionId: number, forumId: number, siteId?: string): Promise<void> {
    // The view is logged for the discussion but filed under the forum's id, the same component id
    // that logView uses.
    return CoreCourseLogHelper.log(
      'mod_forum_view_forum_discussion',
      { discussionid: discussionId },
      ADDON_MOD_FORUM_COMPONENT,
      forumId,
      siteId,
    );
  }
}

/** Has the posts read again, also if a change of them arrives without an answer. */
const expectChange = (discussionId: number, siteId?: string): Promise<void> =>
  CoreUtils.ignoreErrors(invalidate(getDiscussionPostsCacheKey(discussionId), siteId));

/** Shows a new discussion first, as those that wait, also when the site can't be asked again. */
async function addToStored(forumId: number, discussion: AddonModForumDiscussionItem, siteId: string): Promise<void> {
  // Changes the stored answer in place. A discussion already in the list is taken out first, so it
  // can't appear twice; on a full page the last one then drops off, which keeps the length within
  // the limit that getDiscussions compares with.
  const add = (answer: { discussions: AddonModForumDiscussionItem[] }): void => {
    const others = answer.discussions.filter((other) => other.discussion !== discussion.discussion);
    // a page that grows would be taken for more than one
    answer.discussions = [discussion, ...others].slice(0, ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE);
  };
  // A numeric enum also lists its names as values at run time. The filter keeps the numbers, which
  // are what the keys are made of.
  const orders = Object.values(AddonModForumSortOrder).filter((order) => typeof order === 'number');
  // The discussion belongs in the list for group 0 and in that of its own group. A groupid of 5
  // gives 0 and 5; a groupid of -1 or 0 gives just 0, as the set drops the duplicate.
  const groupIds = new Set([0, Math.max(discussion.groupid, 0)]);
  await Promise.all(
    orders.flatMap((order) =>
      [...groupIds].map((id) => updateStored(getDiscussionsListCacheKey(forumId, order, id), add, siteId)),
    ),
  );
}

/** A new discussion as the site would describe it. */
function describeNew(
  discussion: number,
  written: Pick<AddonModForumDiscussionItem, 'subject' | 'message' | 'groupid'>,
  pinned: boolean,
  site: CoreSite,
): AddonModForumDiscussionItem {
  // Without site info the discussion is still described, with user 0 and an empty name.
  const { userid = 0, fullname = '', userpictureurl } = site.getInfo() ?? {};
  // Uses the site's clock, so the time fits those of the discussions that the site has dated
  // itself.
  const time = CoreSiteClock.timestamp(site);
  return {
    ...written,
    id: 0, // the site only tells the number of the discussion
    discussion,
    name: written.subject,
    parent: 0,
    userid,
    userfullname: fullname,
    userpictureurl,
    usermodified: userid,
    usermodifiedfullname: fullname,
    usermodifiedpictureurl: userpictureurl,
    created: time,
    timemodified: time,
    numreplies: 0,
    numunread: 0,
    pinned,
  };
}

/**
 * The change function gets the posts in the site's own format and must return a list of the same
 * kind, because getDiscussionPosts translates them after reading. Here a new answer is returned,
 * while addToStored alters the one it gets.
 */
const updateStoredPosts = (
  discussionId: number,
  change: (posts: AddonModForumWSPost[]) => AddonModForumWSPost[],
  siteId?: string,
): Promise<void> =>
  updateStored<{ posts: AddonModForumWSPost[] }>(
    getDiscussionPostsCacheKey(discussionId),
    (answer) => ({ ...answer, posts: change(answer.posts) }),
    siteId,
  );

/** What has no value is left out: the site would take it for an empty one. */
const toWSOptions = (options: AddonModForumPostOptions = {}): { name: string; value: unknown }[] =>
  Object.entries(options)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => ({ name, value: value as unknown }));
