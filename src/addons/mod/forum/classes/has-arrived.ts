import { askSite, hasSameLine, isSameVersion, namesOf, type Sent, wordsOf } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_FORUM_COMPONENT } from '../constants';
import { AddonModForum } from '../services/forum';
import type { AddonModForumDiscussionItem, AddonModForumPostItem, AddonModForumPostVersion } from '../types';

/** So much of a forum is looked through, and no more where a lot is written. */
const MAX_PAGES = 5;

/** What the user has written, as the device has it. */
export interface AddonModForumWrittenItem {
  userid: number;
  subject: string;
  message: string;
  files: CoreFileEntry[];
  /** Nothing when it was never sent: then it can't have arrived. */
  sent?: Sent<AddonModForumPostVersion>;
}

/** A post that the site has got, though nobody has heard so: on a bad line, its answer gets lost after the post has arrived. */
export interface AddonModForumArrivedPost {
  post: AddonModForumPostItem;
  /** False when the user has gone on with it since, and may still change it on the site. */
  isLatest: boolean;
}

/** The posts that replies have become, by the ids of those that they answer. */
export async function findArrivedReplies(
  discussionId: number, replies: (AddonModForumWrittenItem & { postid: number })[], siteId: string,
): Promise<Map<number, AddonModForumArrivedPost>> {
  const posts = replies.some(({ sent }) => sent) ? await readPosts(discussionId, siteId) : [];
  const arrived = new Map<number, AddonModForumArrivedPost>();
  for (const reply of replies) {
    const found = findArrived(reply, posts.filter(({ parentid }) => parentid === reply.postid));
    if (found) arrived.set(reply.postid, found);
  }
  return arrived;
}

/** The first posts of what a new discussion has become. It may have gone to several groups. */
export async function findArrivedDiscussions(
  forumId: number, groupId: number, written: AddonModForumWrittenItem, siteId: string,
): Promise<(AddonModForumArrivedPost & { groupId: number })[]> {
  const { sent, userid } = written;
  if (!sent) return [];
  const newest = await askSite(async () => {
    const found: AddonModForumDiscussionItem[] = [];
    for (let page = 0; page < MAX_PAGES; page++) {
      const { discussions, canLoadMore } = await AddonModForum.getDiscussions(forumId, { ...fresh(siteId), groupId: Math.max(groupId, 0), page });
      found.push(...discussions);
      if (!canLoadMore || discussions.some(({ pinned, timemodified }) => !pinned && timemodified < sent.since)) break; // the rest is older
    }
    return found;
  });
  const subjects = [written, ...sent.versions].map(({ subject }) => subject);
  const own = newest.filter((discussion) => (
    discussion.userid === userid && discussion.created >= sent.since && subjects.some((subject) => hasSameLine(discussion.subject, subject))
  ));
  const arrived = await Promise.all(own.map(async ({ discussion, groupid }) => {
    const posts = await readPosts(discussion, siteId); // only there are the names of the files
    const found = findArrived(written, posts.filter(({ parentid }) => !parentid));
    return found ? [{ ...found, groupId: groupid }] : [];
  }));
  return arrived.flat();
}

/** Gives a post that has arrived what the user has changed since. */
export async function bringUpToDate(
  { post, isLatest }: AddonModForumArrivedPost, forumId: number, { subject, message, files }: AddonModForumWrittenItem, siteId: string,
): Promise<void> {
  if (isLatest) return;
  const attachmentsid = files.length || post.attachments?.length
    ? await CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_FORUM_COMPONENT, forumId, siteId) : undefined;
  const isDone = await AddonModForum.updatePost(post.id, subject, message, { attachmentsid }, siteId);
  if (!isDone) throw new CoreError(Translate.instant('addon.mod_forum.couldnotupdate'));
  await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionPosts(post.discussionid, forumId, siteId)); // what was read is from before
}

export const toVersion = ({ subject, message, files }: Pick<AddonModForumWrittenItem, 'subject' | 'message' | 'files'>): AddonModForumPostVersion =>
  ({ subject, message, files: namesOf(files) });

const fresh = (siteId: string) => ({ siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK });

async function readPosts(discussionId: number, siteId: string): Promise<AddonModForumPostItem[]> {
  const posts = await askSite(async () => (await AddonModForum.getDiscussionPosts(discussionId, fresh(siteId))).posts);
  if (AddonModForum.isUpdatePostAvailable(await CoreSites.getSite(siteId))) return posts;
  return posts.map((post) => ({ ...post, capabilities: { ...post.capabilities, edit: false } })); // only in a browser
}

function findArrived(written: AddonModForumWrittenItem, posts: AddonModForumPostItem[]): AddonModForumArrivedPost | undefined {
  const { sent, userid } = written;
  if (!sent) return undefined;
  const { since, versions } = sent;
  const own = posts.filter(({ author, timecreated }) => author.id === userid && Number(timecreated) >= since);
  const find = (version: AddonModForumPostVersion) => own.find((post) => isSame(version, post));
  const latest = toVersion(written);
  // the same words may have another link or picture now
  const isUnchanged = versions.every((version) => isSameVersion(version, latest));
  // one picture looks like another
  const isPicture = !wordsOf(latest.message);
  const same = isPicture && !isUnchanged ? undefined : find(latest);
  if (same && (isUnchanged || !same.capabilities.edit)) return { post: same, isLatest: true };
  const older = same ?? versions.map(find).find((post) => post?.capabilities.edit);
  return older && { post: older, isLatest: false };
}

const isSame = ({ subject, message, files }: AddonModForumPostVersion, post: AddonModForumPostItem): boolean =>
  hasSameLine(post.subject, subject) && wordsOf(post.message) === wordsOf(message) && namesOf(post.attachments) === files;
