/*
 * Brings posts from either web service format into the one shape that the app uses, and holds the
 * helpers that work on lists of such posts. Current posts keep their object and only get new tags,
 * while legacy posts are rebuilt field by field. The list helpers change the array they are given,
 * so callers have to pass one they own. Storing the authors runs on the side and doesn't hold up
 * or fail the reading.
 */
import { CoreUser } from '@/core/features/user/services/user';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreTagItem } from '@/core/features/tag/types';
import type {
  AddonModForumDiscussionItem,
  AddonModForumLegacyPost,
  AddonModForumPostItem,
  AddonModForumWSPost,
  AddonModForumWSTag,
} from '../../types';

/** Gives the tags of a post the shape that the app knows. Changes the post itself. */
export function translateWSPost(post: AddonModForumWSPost): AddonModForumPostItem {
  // The result is the same object as the argument. A post may go through here only once, because
  // translated tags have no urls and a second pass would fail on them. A post without tags gets an
  // empty list.
  return Object.assign(post, { tags: (post.tags ?? []).map(translateTag) });
}

function translateTag({ id, tagid, flag, isstandard, displayname, urls }: AddonModForumWSTag): CoreTagItem {
  // The collection and context ids come only as parameters of the tag's link: one ending in
  // ?tc=1&from=25 gives tagcollid 1 and taginstancecontextid 25. Without a link both stay
  // undefined.
  const { tc, from } = CoreUrlUtils.extractUrlParams(urls.view ?? '');
  return {
    id: tagid,
    taginstanceid: id,
    flag: flag ? 1 : 0,
    isstandard,
    rawname: displayname,
    name: displayname,
    tagcollid: tc ? Number(tc) : undefined,
    taginstancecontextid: from ? Number(from) : undefined,
  };
}

/** Gives a post of an older site the shape of today's. */
export function translateLegacyPost(post: AddonModForumLegacyPost): AddonModForumPostItem {
  const {
    id,
    discussion,
    parent,
    userid,
    userfullname,
    userpictureurl,
    groupname,
    created,
    subject,
    message,
    attachments,
    tags,
  } = post;
  // A parent of 0 marks the starting post, so hasparent is false for it. The group is added only
  // when a name came as a string, since spreading false adds nothing.
  return {
    id,
    discussionid: discussion,
    parentid: parent,
    hasparent: parent !== 0,
    author: {
      id: userid,
      fullname: userfullname,
      urls: { profileimage: userpictureurl },
      ...(typeof groupname === 'string' && { groups: [{ name: groupname }] }),
    },
    timecreated: created,
    subject,
    message,
    attachments,
    tags,
    capabilities: { reply: post.canreply },
    unread: !post.postread,
    isprivatereply: !!post.isprivatereply,
  };
}

/** Takes the first post out of the posts of a discussion. */
export function extractStartingPost(posts: AddonModForumPostItem[]): AddonModForumPostItem | undefined {
  // A parentid of 0 or undefined counts as none. The splice also removes the post from the
  // caller's array, which then holds just the replies.
  const index = posts.findIndex(({ parentid }) => !parentid);
  return index < 0 ? undefined : posts.splice(index, 1)[0];
}

/** Sorts by time, in place. What waits on the device stands at the end. */
export function sortDiscussionPosts(posts: AddonModForumPostItem[], direction: string): void {
  const factor = direction === 'ASC' ? 1 : -1;
  posts.sort((a, b) => {
    // A missing time becomes 0 and sorts last in both directions: times 30, 0, 10 end as 10, 30, 0
    // for ASC and as 30, 10, 0 otherwise.
    const first = Number(a.timecreated || 0);
    const second = Number(b.timecreated || 0);
    return first && second ? (first - second) * factor : Number(!first) - Number(!second);
  });
}

/** Remembers who has written, for when the site can't be asked. */
export function storeUserData(
  items: (Partial<AddonModForumDiscussionItem> | AddonModForumPostItem)[],
  siteId?: string,
): void {
  // An item may be a post or a discussion, so three candidates are built from each: the post's
  // author, the discussion's starter and its last modifier. Those whose fields the item lacks drop
  // out in the filter, which wants both an id and a name.
  const users = items
    .flatMap((item): { id?: number; fullname?: string | false; profileimageurl?: string }[] => {
      const { author } = item as Partial<AddonModForumPostItem>;
      const discussion = item as Partial<AddonModForumDiscussionItem>;
      return [
        { id: author?.id, fullname: author?.fullname, profileimageurl: author?.urls?.profileimage },
        { id: discussion.userid, fullname: discussion.userfullname, profileimageurl: discussion.userpictureurl },
        {
          id: discussion.usermodified,
          fullname: discussion.usermodifiedfullname,
          profileimageurl: discussion.usermodifiedpictureurl,
        },
      ];
    })
    .filter(
      (user): user is { id: number; fullname: string; profileimageurl?: string } =>
        !!Number(user.id) && !!user.fullname,
    );
  // Not awaited, and errors are swallowed: a failure to store names must not break the reading of
  // posts.
  void CoreUtils.ignoreErrors(CoreUser.storeUsers(CoreUtils.uniqueArray(users, 'id'), siteId));
}
