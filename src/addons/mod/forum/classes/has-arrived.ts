import { askSite, getEarliestArrival, hasSameWords, wordsOf } from '@/core/classes/arrived';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { AddonModForum } from '../services/forum';
import type { AddonModForumDiscussionItem, AddonModForumPostItem } from '../types';

/** So much of a forum is looked through, and no more where a lot is written. */
const MAX_PAGES = 5;

/** What the user has written, as the device has it. */
export interface AddonModForumWrittenItem {
  userid: number;
  subject: string;
  message: string;
  files: CoreFileEntry[];
  /** When it was kept, or sent without an answer; in milliseconds. */
  timecreated: number;
}

/** The posts whose replies the site has, though nobody has heard of it: on a bad line, its answer gets lost after the reply has arrived. */
export async function findArrivedReplies(
  discussionId: number, replies: (AddonModForumWrittenItem & { postid: number })[], siteId: string,
): Promise<number[]> {
  const posts = await readPosts(discussionId, siteId);
  const arrived = await Promise.all(replies.map(async (reply) => {
    const earliest = await getEarliestArrival(reply.timecreated, siteId);
    return posts.some((post) => post.parentid === reply.postid && isSame(reply, post, earliest)) ? [reply.postid] : [];
  }));
  return arrived.flat();
}

/** As `findArrivedReplies`, for a new discussion. It may have gone to several groups. */
export async function findArrivedDiscussions(
  forumId: number, groupId: number, written: AddonModForumWrittenItem, siteId: string,
): Promise<AddonModForumDiscussionItem[]> {
  const earliest = await getEarliestArrival(written.timecreated, siteId);
  const newest = await askSite(async () => {
    const found: AddonModForumDiscussionItem[] = [];
    for (let page = 0; page < MAX_PAGES; page++) {
      const { discussions, canLoadMore } = await AddonModForum.getDiscussions(forumId, { ...fresh(siteId), groupId: Math.max(groupId, 0), page });
      found.push(...discussions);
      if (!canLoadMore || discussions.some(({ pinned, timemodified }) => !pinned && timemodified < earliest)) break; // the rest is older
    }
    return found;
  });
  const own = newest.filter(({ userid, created, subject }) => userid === written.userid && created >= earliest && hasSameWords(subject, written.subject));
  const arrived = await Promise.all(own.map(async (discussion) => {
    const posts = await readPosts(discussion.discussion, siteId); // only there are the names of the files
    return posts.some((post) => !post.parentid && isSame(written, post, earliest)) ? [discussion] : [];
  }));
  return arrived.flat();
}

const fresh = (siteId: string) => ({ siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK });

const readPosts = (discussionId: number, siteId: string): Promise<AddonModForumPostItem[]> =>
  askSite(async () => (await AddonModForum.getDiscussionPosts(discussionId, fresh(siteId))).posts);

function isSame(written: AddonModForumWrittenItem, { author, subject, message, attachments, timecreated }: AddonModForumPostItem, earliest: number): boolean {
  if (!wordsOf(message)) return false; // of pictures nobody can tell whether they are the same
  return author.id === written.userid && Number(timecreated) >= earliest && hasSameWords(subject, written.subject)
    && hasSameWords(message, written.message) && namesOf(attachments) === namesOf(written.files);
}

const namesOf = (files: CoreFileEntry[] = []): string => files.map((file) => CoreFile.getFileName(file)).sort().join('/');
