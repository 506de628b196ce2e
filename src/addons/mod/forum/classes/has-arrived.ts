import { askSite, getEarliestArrival, hasSameWords, isSameVersion, namesOf, PATIENCE, type Sent, wordsOf } from '@/core/classes/arrived';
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
  /** When it was kept, in milliseconds. */
  timecreated: number;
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
  const posts = await readPosts(discussionId, siteId);
  const arrived = new Map<number, AddonModForumArrivedPost>();
  for (const reply of replies) {
    const found = findArrived(reply, posts.filter(({ parentid }) => parentid === reply.postid), await getEarliest(reply, siteId));
    if (found) arrived.set(reply.postid, found);
  }
  return arrived;
}

/** The first posts of what a new discussion has become. It may have gone to several groups. */
export async function findArrivedDiscussions(
  forumId: number, groupId: number, written: AddonModForumWrittenItem, siteId: string,
): Promise<(AddonModForumArrivedPost & { groupId: number })[]> {
  const earliest = await getEarliest(written, siteId);
  const newest = await askSite(async () => {
    const found: AddonModForumDiscussionItem[] = [];
    for (let page = 0; page < MAX_PAGES; page++) {
      const { discussions, canLoadMore } = await AddonModForum.getDiscussions(forumId, { ...fresh(siteId), groupId: Math.max(groupId, 0), page });
      found.push(...discussions);
      if (!canLoadMore || discussions.some(({ pinned, timemodified }) => !pinned && timemodified < earliest)) break; // the rest is older
    }
    return found;
  });
  const subjects = [written, ...written.sent?.versions ?? []].map(({ subject }) => subject);
  const own = newest.filter((discussion) => (
    discussion.userid === written.userid && discussion.created >= earliest && subjects.some((subject) => hasSameWords(discussion.subject, subject))
  ));
  const arrived = await Promise.all(own.map(async ({ discussion, groupid }) => {
    const posts = await readPosts(discussion, siteId); // only there are the names of the files
    const found = findArrived(written, posts.filter(({ parentid }) => !parentid), earliest);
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

const getEarliest = async ({ sent, timecreated }: AddonModForumWrittenItem, siteId: string): Promise<number> =>
  sent ? sent.since - PATIENCE / 1000 : getEarliestArrival(timecreated, siteId);

const fresh = (siteId: string) => ({ siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK });

async function readPosts(discussionId: number, siteId: string): Promise<AddonModForumPostItem[]> {
  const posts = await askSite(async () => (await AddonModForum.getDiscussionPosts(discussionId, fresh(siteId))).posts);
  if (AddonModForum.isUpdatePostAvailable(await CoreSites.getSite(siteId))) return posts;
  return posts.map((post) => ({ ...post, capabilities: { ...post.capabilities, edit: false } })); // only in a browser
}

function findArrived(written: AddonModForumWrittenItem, posts: AddonModForumPostItem[], earliest: number): AddonModForumArrivedPost | undefined {
  const own = posts.filter(({ author }) => author.id === written.userid);
  const find = (version: AddonModForumPostVersion, time: number) => own.find((post) => Number(post.timecreated) >= time && isSame(version, post));
  const latest = toVersion(written);
  const { since, versions } = written.sent ?? { since: Infinity, versions: [] };
  // the same words may have another link or picture now
  const isUnchanged = versions.every((version) => isSameVersion(version, latest));
  // one picture looks like another: then only the time tells
  const isPicture = !wordsOf(latest.message);
  const same = isPicture && !isUnchanged ? undefined : find(latest, isPicture ? since : earliest);
  if (same && (isUnchanged || !same.capabilities.edit)) return { post: same, isLatest: true };
  const older = same ?? versions.map((version) => find(version, since)).find((post) => post?.capabilities.edit);
  return older && { post: older, isLatest: false };
}

const isSame = ({ subject, message, files }: AddonModForumPostVersion, post: AddonModForumPostItem): boolean =>
  hasSameWords(post.subject, subject) && wordsOf(post.message) === wordsOf(message) && namesOf(post.attachments) === files;
