import {
  askSite,
  cannotDelete,
  confirm,
  hasSameLine,
  isOther,
  isSameVersion,
  namesOf,
  type Sent,
  wordsOf,
} from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_FORUM_COMPONENT } from '../constants';
import { ADDON_MOD_FORUM_DISCUSSIONS_TABLE, ADDON_MOD_FORUM_REPLIES_TABLE } from '../services/database';
import { AddonModForum } from '../services/forum';
import type { AddonModForumDiscussionItem, AddonModForumPostItem, AddonModForumPostVersion } from '../types';

/** How many pages of discussions are searched at most. Busy forums have a lot more. */
const MAX_PAGES = 5;

/** What the user has written, as the device has it. */
export interface AddonModForumWrittenItem {
  userid: number;
  subject: string;
  message: string;
  files: CoreFileEntry[];
  /** Tells a discussion from others that wait. */
  timecreated?: number;
  /** Nothing when it was never sent: then it can't have arrived. */
  sent?: Sent<AddonModForumPostVersion>;
}

/** A post that the site has got, although its answer was lost on a bad line. */
export interface AddonModForumArrivedPost {
  post: AddonModForumPostItem;
  /**
   * False if the post has to be updated: the user has changed the text after it was sent, and may still change it on
   * the site.
   */
  isLatest: boolean;
}

/** The posts on the site that replies of the user have become, by the ids of the posts that they answer. */
export async function findArrivedReplies(
  discussionId: number,
  replies: (AddonModForumWrittenItem & { postid: number })[],
  siteId: string,
): Promise<Map<number, AddonModForumArrivedPost>> {
  const posts = replies.some(({ sent }) => sent) ? await readPosts(discussionId, siteId) : [];
  const arrived = new Map<number, AddonModForumArrivedPost>();
  for (const reply of replies) {
    const found = findArrived(
      reply,
      posts.filter(({ parentid }) => parentid === reply.postid),
    );
    if (found) arrived.set(reply.postid, found);
  }
  return arrived;
}

/** The first posts of what a new discussion has become. It may have gone to several groups. */
export async function findArrivedDiscussions(
  forumId: number,
  groupId: number,
  written: AddonModForumWrittenItem,
  siteId: string,
): Promise<(AddonModForumArrivedPost & { groupId: number })[]> {
  const { sent, userid } = written;
  if (!sent) return [];
  const newest = await askSite(async () => {
    const found: AddonModForumDiscussionItem[] = [];
    for (let page = 0; page < MAX_PAGES; page++) {
      const { discussions, canLoadMore } = await AddonModForum.getDiscussions(forumId, {
        ...fresh(siteId),
        groupId: Math.max(groupId, 0),
        page,
      });
      found.push(...discussions);
      // the discussions on the next pages are older than the one that was sent
      if (!canLoadMore || discussions.some(({ pinned, timemodified }) => !pinned && timemodified < sent.since)) break;
    }
    return found;
  });
  const subjects = [written, ...sent.versions].map(({ subject }) => subject);
  const own = newest
    .filter(
      (discussion) =>
        discussion.userid === userid &&
        discussion.created >= sent.since &&
        subjects.some((subject) => hasSameLine(discussion.subject, subject)),
    )
    // of equal ones, the newest are left to what was sent later, as it can't be an older one
    .sort((first, second) => first.created - second.created);
  const arrived = await Promise.all(
    own.map(async ({ discussion, groupid }) => {
      // the list of discussions doesn't name the attached files, but the posts do
      const posts = await readPosts(discussion, siteId);
      const found = findArrived(
        written,
        posts.filter(({ parentid }) => !parentid),
      );
      return found ? [{ ...found, groupId: groupid }] : [];
    }),
  );
  return arrived.flat();
}

/** Changes a post on the site to the latest version of the user, or deletes it when he has done so. */
export async function bringUpToDate(
  { post, isLatest }: AddonModForumArrivedPost,
  forumId: number,
  { subject, message, files, timecreated }: AddonModForumWrittenItem,
  siteId: string,
): Promise<void> {
  await confirm(...placeOf(post), siteId, post.parentid ? undefined : { timecreated });
  if (isLatest) return;
  if (!message) {
    if (!AddonModForum.isDeletePostAvailable(await CoreSites.getSite(siteId))) throw cannotDelete();
    await AddonModForum.deletePost(post.id, siteId, post.discussionid);
    return;
  }
  const attachmentsid =
    files.length || post.attachments?.length
      ? await CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_FORUM_COMPONENT, forumId, siteId)
      : undefined;
  const isDone = await AddonModForum.updatePost(
    post.id,
    subject,
    message,
    { attachmentsid },
    siteId,
    post.discussionid,
  );
  if (!isDone) throw new CoreError(Translate.instant('addon.mod_forum.couldnotupdate'));
  // the posts that were read above are from before the change
  await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionPosts(post.discussionid, forumId, siteId));
}

export const toVersion = ({
  subject,
  message,
  files,
}: Pick<AddonModForumWrittenItem, 'subject' | 'message' | 'files'>): AddonModForumPostVersion => ({
  subject,
  message,
  files: namesOf(files),
});

const fresh = (siteId: string) => ({ siteId, readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN });

async function readPosts(discussionId: number, siteId: string): Promise<AddonModForumPostItem[]> {
  const posts = await askSite(async () => (await AddonModForum.getDiscussionPosts(discussionId, fresh(siteId))).posts);
  if (AddonModForum.isUpdatePostAvailable(await CoreSites.getSite(siteId))) return posts;
  // on older sites, posts can be changed in a browser only
  return posts.map((post) => ({ ...post, capabilities: { ...post.capabilities, edit: false } }));
}

function findArrived(
  written: AddonModForumWrittenItem,
  posts: AddonModForumPostItem[],
): AddonModForumArrivedPost | undefined {
  const { sent, userid } = written;
  if (!sent) return undefined;
  const { since, versions } = sent;
  const own = posts.filter(
    (post) => post.author.id === userid && Number(post.timecreated) >= since && !isOther(sent, ...placeOf(post)),
  );
  const find = (version: AddonModForumPostVersion) => own.find((post) => isSame(version, post));
  const latest = toVersion(written);
  // posts are recognized by their words, but the user may since have changed a link or a picture only
  const isUnchanged = versions.every((version) => isSameVersion(version, latest));
  // a message without words, such as a picture alone, can't be told from its earlier versions
  const isPicture = !wordsOf(latest.message);
  const same = isPicture && !isUnchanged ? undefined : find(latest);
  if (same && (isUnchanged || !same.capabilities.edit)) return { post: same, isLatest: true };
  const older = same ?? versions.map(find).find((post) => post && (post.capabilities.edit || !latest.message));
  return older && { post: older, isLatest: false };
}

const isSame = ({ subject, message, files }: AddonModForumPostVersion, post: AddonModForumPostItem): boolean =>
  hasSameLine(post.subject, subject) &&
  wordsOf(post.message) === wordsOf(message) &&
  namesOf(post.attachments) === files;

/** The table in which a post would wait, and the id that the site tells when it gets one from there. */
const placeOf = ({ id, parentid, discussionid }: AddonModForumPostItem): [table: string, id: number] =>
  parentid ? [ADDON_MOD_FORUM_REPLIES_TABLE, id] : [ADDON_MOD_FORUM_DISCUSSIONS_TABLE, discussionid];
