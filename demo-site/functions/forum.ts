/*
 * Serves the forum activity: listing, reading, writing, moderating and marking as read. Requests
 * pass through a chain of lookups, from post to discussion to forum, which gathers the user's
 * role, groups and the forum's settings and refuses hidden discussions. The describe functions
 * then turn stored posts into the shapes the app expects, and the capabilities they compute also
 * decide whether a reply, edit or deletion is accepted. Discussions and posts are two flat lists
 * in the site's state, linked by ids; changes are made to those objects directly.
 */
import type { AddonModForumLegacyPost, AddonModForumWSPost } from '@/addons/mod/forum/types';
import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { enterActivity, view } from '../activities';
import { enterCourse, isEnrolled, teaches } from '../course-access';
import { setCompletion, trackedModules } from '../data/completion';
import { contentArea } from '../data/course-files';
import { type SiteCourse, SITE_HOME, type SiteModule } from '../data/courses';
import { groups } from '../data/groups';
import { fullName } from '../data/users';
import { toHtml } from '../escape';
import {
  addDiscussion,
  addPost,
  attachmentArea,
  type ForumSettings,
  forumsOf,
  messageArea,
  settingsOf,
  type SiteDiscussion,
  type SitePost,
} from '../forums/discussions';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, oneOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { ratingInfoOf } from './rating';
import { describeTag } from './tag';
import { pictureUrl } from './user';

/**
 * What is known once a user has entered a forum. The visibility and permission helpers take it as
 * a whole, so they need no lookups of their own for role or groups.
 */
interface Entered {
  course: SiteCourse;
  module: SiteModule;
  forum: ForumSettings;
  isTeacher: boolean;
  /** Ids of the groups that the user is in. */
  ownGroups: number[];
}

/** For how many seconds users can edit their posts. */
const EDITING_TIME = 1800;
/**
 * Shared by several functions, so it must not be changed after it is returned.
 */
const DONE = { status: true, warnings: [] };

const now = (): number => Math.floor(Date.now() / 1000);

/**
 * Starting point for all access by forum id. It describes what the user is, while canSee,
 * maySeePost and canAdd decide what follows from it.
 */
function enter(forumId: number, context: CallContext): Entered {
  const { course, module } = enterActivity('forum', forumId, context);
  const { user, site } = context;
  // Only groups of this course count; the user may be in groups of other courses too.
  const ownGroups = site
    .state(groups)
    .filter(({ courseid, members }) => courseid === course.id && members.includes(user.username))
    .map(({ id }) => id);
  return {
    course,
    module,
    forum: settingsOf(module, course.id === SITE_HOME),
    isTeacher: teaches(user, course),
    ownGroups,
  };
}

/**
 * The discussion is looked up first because it names the forum to enter. The returned posts are
 * already limited to those the user may see, so callers can pass them on as they are.
 */
function findDiscussion(id: number, context: CallContext): Entered & { discussion: SiteDiscussion; posts: SitePost[] } {
  const forums = forumsOf(context.site);
  const discussion = forums.discussions.find((candidate) => candidate.id === id);
  if (!discussion) throw new SiteRefusal('invaliddiscussionid', 'Discussion ID was incorrect or no longer exists');
  const entered = enter(discussion.forum, context);
  if (!canSee(discussion, entered))
    throw new SiteRefusal('noviewdiscussionspermission', 'You do not have permission to view this discussion');
  return {
    ...entered,
    discussion,
    posts: forums.posts.filter((post) => post.discussion === id && maySeePost(post, entered, context)),
  };
}

/**
 * Adds the post to everything findDiscussion returns, so the result can also be handed to
 * describePost as its second argument.
 */
function findPost(id: number, context: CallContext) {
  const post = forumsOf(context.site).posts.find((candidate) => candidate.id === id);
  if (!post) throw new SiteRefusal('invalidpostid', 'Invalid post ID');
  return { ...findDiscussion(post.discussion, context), post };
}

/**
 * Only group mode 1 hides discussions. A discussion of group 5 is then visible to teachers and
 * members of group 5, while a negative group id, such as the -1 set by add_discussion, makes it
 * visible to everyone.
 */
const canSee = ({ groupid }: SiteDiscussion, { module, isTeacher, ownGroups }: Entered): boolean =>
  module.groupmode !== 1 || isTeacher || groupid < 0 || ownGroups.includes(groupid);

function maySeePost(
  { isPrivate, parent, userid, discussion }: SitePost,
  { isTeacher, forum }: Entered,
  { site, user }: CallContext,
): boolean {
  const { posts } = forumsOf(site);
  // Teachers see everything, and everyone sees opening posts, which have no parent, and their own
  // posts. Describing a discussion relies on the opening post being visible.
  if (isTeacher || !parent || userid === user.id) return true;
  // A private reply is shown to the author of the post it answers. Its own author and teachers
  // have already passed above.
  if (isPrivate) return posts.find(({ id }) => id === parent)?.userid === user.id;
  // In a "qanda" forum, replies of others stay hidden until the user has replied in the same
  // discussion. Having opened it is not enough, as the post must have a parent.
  return (
    forum.type !== 'qanda' ||
    posts.some((post) => post.discussion === discussion && post.parent && post.userid === user.id)
  );
}

/**
 * A cut-off date of 0 means none. Teachers can go on after the date.
 */
const isClosed = ({ forum, isTeacher }: Entered): boolean =>
  !isTeacher && forum.cutoffdate > 0 && forum.cutoffdate < now();

/**
 * Teachers can start discussions in any type of forum, even after the cut-off date. With a group
 * mode set, others must name a group they are in, so a member of group 5 can add to 5 but not to
 * 6.
 */
function canAdd(entered: Entered, groupId: number): boolean {
  const { forum, module, isTeacher, ownGroups } = entered;
  if (isTeacher) return true;
  if (forum.type === 'news' || forum.type === 'single' || isClosed(entered)) return false;
  return !module.groupmode || ownGroups.includes(groupId);
}

/**
 * Counts and latest author are taken from the posts this user may see, so two users can get
 * different values for the same discussion.
 */
function describeDiscussion(discussion: SiteDiscussion, entered: Entered, context: CallContext) {
  const { site, user } = context;
  const posts = forumsOf(site).posts.filter(
    (post) => post.discussion === discussion.id && maySeePost(post, entered, context),
  );
  // The opening post comes first, as replies are stored after their parents. It is visible to
  // everyone who sees the discussion, so the list isn't empty here.
  const [first] = posts;
  // If several posts share the latest time, the earliest in the list wins, because only a strictly
  // later one replaces it.
  const last = posts.reduce((latest, post) => (post.created > latest.created ? post : latest), first);
  const author = site.user(first.userid);
  const lastAuthor = site.user(last.userid);
  // The id is that of the opening post, and the discussion's own id is in a separate field. The
  // opening post is not counted as a reply. The time of modification is the creation time of the
  // latest post, so editing a post doesn't move the discussion up.
  return {
    id: first.id,
    discussion: discussion.id,
    name: toHtml(first.subject),
    subject: toHtml(first.subject),
    message: first.message,
    messageformat: 1,
    messagetrust: 0,
    groupid: discussion.groupid,
    parent: 0,
    userid: author.id,
    userfullname: fullName(author),
    userpictureurl: pictureUrl(author, context),
    usermodified: lastAuthor.id,
    usermodifiedfullname: fullName(lastAuthor),
    usermodifiedpictureurl: pictureUrl(lastAuthor, context),
    created: first.created,
    modified: first.created,
    timemodified: last.created,
    timestart: 0,
    timeend: 0,
    mailed: 1,
    totalscore: 0,
    mailnow: 0,
    attachment: site.files.list(attachmentArea(first)).length > 0,
    numreplies: posts.length - 1,
    numunread: posts.filter(({ readBy }) => !readBy.has(user.id)).length,
    pinned: discussion.pinned,
    locked: discussion.locked,
    starred: discussion.starredBy.has(user.id),
    canreply: !discussion.locked,
    canlock: entered.isTeacher,
    canfavourite: true,
  };
}

/**
 * Holds just the odd sort orders, which are descending. The even number after each is the same
 * field ascending.
 */
const SORTS: Record<string, keyof ReturnType<typeof describeDiscussion>> = {
  1: 'timemodified',
  3: 'created',
  5: 'numreplies',
};

function listDiscussions(
  forumId: number,
  page: number,
  perPage: number,
  order: number,
  groupId: number,
  context: CallContext,
) {
  const entered = enter(forumId, context);
  const isDescending = order % 2 === 1;
  // Order 4 is even, so it looks up 3 and sorts by creation time, oldest first.
  const field = SORTS[isDescending ? order : order - 1];
  // Group 0 or below lists all visible discussions; group 5 lists its own and those for everyone,
  // which have -1. Discussions are described before sorting, because the sort fields exist only in
  // the description. Pinned ones come first in either direction, as the factor for the direction
  // applies only to the second comparison.
  const all = forumsOf(context.site)
    .discussions.filter(
      (discussion) =>
        discussion.forum === forumId &&
        canSee(discussion, entered) &&
        (groupId <= 0 || [groupId, -1].includes(discussion.groupid)),
    )
    .map((discussion) => describeDiscussion(discussion, entered, context))
    .sort(
      (a, b) => Number(b.pinned) - Number(a.pinned) || (Number(a[field]) - Number(b[field])) * (isDescending ? -1 : 1),
    );
  // Cut after sorting, so pages follow on from one another. Page 0 is the first.
  return { discussions: all.slice(page * perPage, (page + 1) * perPage), warnings: [] };
}

/**
 * Besides feeding the app, its capabilities are the permission check for add_discussion_post,
 * update_discussion_post and delete_post. Changing them here changes what those functions accept.
 */
function describePost(
  post: SitePost,
  entered: Entered & { discussion: SiteDiscussion },
  context: CallContext,
): AddonModForumWSPost {
  const { site, user, fileUrl } = context;
  const { isTeacher, discussion, ownGroups } = entered;
  const author = site.user(post.userid);
  const isOwn = author.id === user.id;
  // A post created at 1000 counts as recent until 2799; at 2800 the 1800 seconds are over.
  const isRecent = post.created > now() - EDITING_TIME;
  // Looks at all posts of the site, not just the visible ones, so even a reply hidden from the
  // author prevents deletion.
  const hasReplies = forumsOf(site).posts.some(({ parent }) => parent === post.id);
  // An opening post has parent 0 in the data, which becomes null here. A reply subject gets "Re: "
  // only if it has none yet. The author's groups are limited to those the user shares, except for
  // teachers. Tag ids are built from the post's id: post 12 gets 120, 121 and so on. Authors lose
  // the right to delete once there is a reply, but can still edit while the post is recent.
  return {
    id: post.id,
    discussionid: post.discussion,
    parentid: post.parent || null,
    hasparent: !!post.parent,
    timecreated: post.created,
    author: {
      id: author.id,
      fullname: fullName(author),
      urls: { profileimage: pictureUrl(author, context) },
      groups: site
        .state(groups)
        .filter(({ members, id }) => members.includes(author.username) && (isTeacher || ownGroups.includes(id)))
        .map(({ id, name }) => ({ id, name })),
    },
    subject: toHtml(post.subject),
    replysubject: toHtml(post.subject.startsWith('Re: ') ? post.subject : `Re: ${post.subject}`),
    message: post.message.replaceAll(`${AREA_FILES_PLACEHOLDER}/`, fileUrl(messageArea(post))),
    messageinlinefiles: site.files.list(messageArea(post)).map(({ path }) => site.files.describe(path, fileUrl)),
    attachments: site.files.list(attachmentArea(post)).map(({ path }) => site.files.describe(path, fileUrl)),
    capabilities: {
      reply: !post.isPrivate && !isClosed(entered) && (!discussion.locked || isTeacher),
      edit: isTeacher || (isOwn && isRecent),
      delete: isTeacher || (isOwn && isRecent && !hasReplies),
    },
    unread: !post.readBy.has(user.id),
    isprivatereply: !!post.isPrivate,
    haswordcount: false,
    wordcount: null,
    tags: (post.tags ?? []).map((name, index) => ({
      id: post.id * 10 + index,
      isstandard: false,
      flag: false,
      ...describeTag(name, context),
    })),
  };
}

/**
 * Options arrive as a list of names and values, and none at all is fine.
 */
const pairs = optional(listOf(recordOf({ name: text, value: text })), []);
/**
 * If a name occurs twice, the last value wins. A name that wasn't sent reads as undefined, which
 * isOn takes as off and takeFiles as no change.
 */
const toRecord = (list: { name: string; value: string }[]): Record<string, string | undefined> =>
  Object.fromEntries(list.map(({ name, value }) => [name, value]));
const isOn = (value?: string): boolean => value === 'true' || value === '1';

/** Replaces the files of a post by those in a draft area. */
function takeFiles(post: SitePost, itemId: string | undefined, { site, user }: CallContext): void {
  // Without a draft id the attachments stay as they are, so a text can be edited without sending
  // its files again.
  if (itemId !== undefined) site.files.takeDraft(user, Number(itemId), attachmentArea(post));
}

/**
 * Text made only of spaces counts as missing. Callers run this before they change anything, so a
 * refused request leaves no trace.
 */
function requireText(subject: string, message: string): void {
  if (!subject.trim() || !message.trim())
    throw new SiteRefusal('errorinvalidpost', 'Please write a subject and a message.');
}

/**
 * Marks the activity as done only if starting a discussion is among its completion conditions and
 * the course tracks the module. Manual completion is not a list, so it is left alone.
 */
function noteDiscussion({ course, module }: Entered, { site, user }: CallContext): void {
  const isDone = Array.isArray(module.completion) && module.completion.includes('Start a discussion');
  if (isDone && trackedModules(course).includes(module)) setCompletion(site, user, module, true);
}

/**
 * Throws in every case, so code after a call to it runs only if the condition before it was false.
 */
const refuse = (): never => {
  throw new SiteRefusal('nopermissions', 'Sorry, but you do not currently have permissions to do that');
};

export const forum: SiteFunctions = {
  mod_forum_get_forums_by_courses: siteFunction({ courseids: optional(listOf(int), []) }, ({ courseids }, context) =>
    courseids
      .map((id) => enterCourse(id, context))
      .flatMap((course) =>
        course.sections
          .flatMap(({ modules }) => modules)
          .filter(({ modname, isHidden }) => modname === 'forum' && (!isHidden || teaches(context.user, course)))
          .map((module) => {
            const { discussions, posts } = forumsOf(context.site);
            // Supplies the settings and the role for each forum in turn.
            const entered = enter(module.instance, context);
            const own = discussions.filter(({ forum: id }) => id === module.instance);
            // The forum's settings are spread after the first fields, so a setting of the same
            // name would replace those; the counts that follow the spread would in turn replace a
            // setting.
            return {
              id: module.instance,
              cmid: module.id,
              course: course.id,
              name: toHtml(module.name),
              introformat: 1,
              intro: (module.description ?? '').replaceAll('@@PLUGINFILE@@/', context.fileUrl(contentArea(module))),
              introfiles: [],
              ...entered.forum,
              istracked: true,
              numdiscussions: own.length,
              cancreatediscussions:
                entered.isTeacher ||
                (isEnrolled(context.user, course) && !['news', 'single'].includes(entered.forum.type)),
              unreadpostscount: posts.filter(
                ({ discussion, readBy }) => !readBy.has(context.user.id) && own.some(({ id }) => id === discussion),
              ).length,
            };
          }),
      ),
  ),

  mod_forum_get_forum_discussions: siteFunction(
    {
      forumid: int,
      sortorder: optional(int, 1),
      page: optional(int, 0),
      perpage: optional(int, 10),
      groupid: optional(int, 0),
    },
    ({ forumid, sortorder, page, perpage, groupid }, context) =>
      listDiscussions(forumid, page, perpage, sortorder, groupid, context),
  ),

  mod_forum_get_forum_discussions_paginated: siteFunction(
    { forumid: int, sortby: oneOf('timemodified'), sortdirection: oneOf('ASC', 'DESC'), page: int, perpage: int },
    ({ forumid, sortdirection, page, perpage }, context) =>
      listDiscussions(forumid, page, perpage, sortdirection === 'ASC' ? 2 : 1, 0, context),
  ),

  mod_forum_get_discussion_posts: siteFunction({ discussionid: int }, ({ discussionid }, context) => {
    const found = findDiscussion(discussionid, context);
    const {
      course,
      module,
      posts,
      forum: { assessed, scale },
    } = found;
    // The posts are stored with parents first, and this answer reverses them. Rating information
    // is added only if the forum's assessed setting isn't 0, and covers just the visible posts.
    return {
      posts: posts.map((post) => describePost(post, found, context)).reverse(),
      forumid: module.instance,
      courseid: course.id,
      warnings: [],
      ...(assessed && {
        ratinginfo: ratingInfoOf(
          { cmid: module.id, component: 'mod_forum', ratingarea: 'post', assessed, scale },
          posts,
          context,
        ),
      }),
    };
  }),

  mod_forum_get_forum_discussion_posts: siteFunction({ discussionid: int }, ({ discussionid }, context) => {
    const found = findDiscussion(discussionid, context);
    return {
      posts: found.posts.map((post) => {
        // The older format is filled from describePost, so texts, permissions and read state agree
        // with get_discussion_posts. Here the posts keep their stored order, and the parent of an
        // opening post stays as stored instead of becoming null.
        const { author, capabilities, unread, isprivatereply, subject, message, attachments } = describePost(
          post,
          found,
          context,
        );
        return {
          id: post.id,
          discussion: post.discussion,
          parent: post.parent,
          userid: post.userid,
          userfullname: author.fullname,
          userpictureurl: author.urls?.profileimage,
          created: post.created,
          subject,
          message,
          attachments,
          tags: [],
          canreply: capabilities.reply,
          postread: !unread,
          isprivatereply,
        } as AddonModForumLegacyPost;
      }),
      warnings: [],
    };
  }),

  mod_forum_get_discussion_post: siteFunction({ postid: int }, ({ postid }, context) => {
    const found = findPost(postid, context);
    return { post: describePost(found.post, found, context), warnings: [] };
  }),

  mod_forum_can_add_discussion: siteFunction(
    { forumid: int, groupid: optional(int, 0) },
    ({ forumid, groupid }, context) => {
      const entered = enter(forumid, context);
      return {
        status: canAdd(entered, groupid),
        canpindiscussions: entered.isTeacher,
        cancreateattachment: entered.forum.maxattachments > 0,
        warnings: [],
      };
    },
  ),

  mod_forum_get_forum_access_information: siteFunction({ forumid: int }, ({ forumid }, context) => {
    // Posting to all of one's groups is offered only to users in at least two groups of the
    // course.
    const { isTeacher, ownGroups } = enter(forumid, context);
    return {
      canpostprivatereply: isTeacher,
      canviewqandawithoutposting: isTeacher,
      cancanoverridecutoff: isTeacher,
      cancanposttomygroups: ownGroups.length > 1,
      warnings: [],
    };
  }),

  mod_forum_add_discussion: siteFunction(
    { forumid: int, subject: text, message: text, groupid: optional(int, 0), options: pairs },
    ({ forumid, subject, message, groupid, options }, context) => {
      const entered = enter(forumid, context);
      const { discussionpinned, attachmentsid } = toRecord(options);
      const { site, user } = context;
      // The same test answers can_add_discussion, so the app can know beforehand whether this will
      // be refused.
      if (!canAdd(entered, groupid)) throw new SiteRefusal('cannotcreatediscussion', 'Could not create new discussion');
      requireText(subject, message);
      // must come first, as it creates the posts when the site is new
      const { posts } = forumsOf(site);
      // Group 0, the default, is stored as -1, which makes the discussion visible to everyone. A
      // wish to pin it is dropped without an error if the user isn't a teacher.
      const discussion = addDiscussion(
        site,
        forumid,
        subject,
        { username: user.username, message },
        {
          groupid: groupid || -1,
          pinned: entered.isTeacher && isOn(discussionpinned),
        },
      );
      // The opening post just created is the last one in the list. This works because the array
      // fetched above is the one that addDiscussion extends.
      takeFiles(posts.at(-1)!, attachmentsid, context);
      noteDiscussion(entered, context);
      return { discussionid: discussion.id, warnings: [] };
    },
  ),

  mod_forum_add_discussion_post: siteFunction(
    { postid: int, subject: text, message: text, options: pairs },
    ({ postid, subject, message, options }, context) => {
      const found = findPost(postid, context);
      const { private: isPrivate, attachmentsid } = toRecord(options);
      // Covers the cut-off date, locked discussions and private replies, none of which can be
      // answered by those without the right.
      if (!describePost(found.post, found, context).capabilities.reply)
        throw new SiteRefusal('nopostforum', 'Sorry, you are not allowed to post to this forum');
      requireText(subject, message);
      // Only teachers can reply privately. For others the option is ignored and the reply is
      // visible like any other.
      const post = addPost(context.site, found.discussion, {
        username: context.user.username,
        subject,
        message,
        parent: postid,
        isPrivate: found.isTeacher && isOn(isPrivate),
      });
      takeFiles(post, attachmentsid, context);
      // The posts were collected before the new one existed, so it is appended here.
      const posts = [...found.posts, post];
      return {
        postid: post.id,
        post: describePost(post, { ...found, posts } as typeof found, context),
        warnings: [],
        messages: [],
      };
    },
  ),

  mod_forum_update_discussion_post: siteFunction(
    { postid: int, subject: text, message: text, options: pairs },
    ({ postid, subject, message, options }, context) => {
      const found = findPost(postid, context);
      // The right to edit is checked before the text, so a user without it learns nothing about
      // the input.
      if (!describePost(found.post, found, context).capabilities.edit) refuse();
      requireText(subject, message);
      // Changes the stored post in place. Its creation time stays, so editing doesn't extend the
      // time in which it can be edited.
      Object.assign(found.post, { subject, message });
      takeFiles(found.post, toRecord(options)['attachmentsid'], context);
      return DONE;
    },
  ),

  mod_forum_delete_post: siteFunction({ postid: int }, ({ postid }, context) => {
    const found = findPost(postid, context);
    const forums = forumsOf(context.site);
    const { post, discussion } = found;
    if (!describePost(post, found, context).capabilities.delete) refuse();
    // One pass is enough to find replies to replies: when post 4 is deleted, 6 with parent 4 is
    // added, and then 9 with parent 6.
    const gone = new Set([postid]);
    // replies always come after their parents in the list
    for (const { id, parent } of forums.posts) if (gone.has(parent)) gone.add(id);
    // This puts a new array into the state, so a list fetched before a deletion is out of date
    // after it.
    forums.posts = forums.posts.filter(({ id }) => !gone.has(id));
    // Without its opening post a discussion can't be described, so it goes as well. All its
    // replies descend from that post and are already gone.
    if (!post.parent) forums.discussions = forums.discussions.filter(({ id }) => id !== discussion.id);
    return DONE;
  }),

  mod_forum_set_lock_state: siteFunction(
    { forumid: int, discussionid: int, targetstate: int },
    ({ discussionid, targetstate }, context) => {
      const { discussion, isTeacher } = findDiscussion(discussionid, context);
      if (!isTeacher) refuse();
      // Here 0 locks and any other value unlocks, unlike the pin state below, where 1 switches on.
      discussion.locked = targetstate === 0;
      return { id: discussionid, locked: discussion.locked, times: { locked: discussion.locked ? now() : 0 } };
    },
  ),

  mod_forum_set_pin_state: siteFunction(
    { discussionid: int, targetstate: int },
    ({ discussionid, targetstate }, context) => {
      const { discussion, isTeacher } = findDiscussion(discussionid, context);
      if (!isTeacher) refuse();
      discussion.pinned = targetstate === 1;
      return { id: discussionid, pinned: discussion.pinned };
    },
  ),

  mod_forum_toggle_favourite_state: siteFunction(
    { discussionid: int, targetstate: flag },
    ({ discussionid, targetstate }, context) => {
      const {
        discussion: { starredBy },
      } = findDiscussion(discussionid, context);
      // The target is the state to reach, not a flip of the current one, so repeating a request
      // changes nothing. Stars are kept per user, in a set of ids.
      if (targetstate) starredBy.add(context.user.id);
      else starredBy.delete(context.user.id);
      return { id: discussionid, userstate: { favourited: targetstate } };
    },
  ),

  mod_forum_view_forum: view('forum', 'forumid'),

  mod_forum_view_forum_discussion: siteFunction({ discussionid: int }, ({ discussionid }, context) => {
    // Marks only the posts this user can see. Replies still hidden from them stay unread until
    // they become visible and the discussion is viewed again.
    findDiscussion(discussionid, context).posts.forEach(({ readBy }) => readBy.add(context.user.id));
    return DONE;
  }),
};
