/*
 * Lists, adds and deletes comments on anything that the app can name by context, component, item
 * and area. All comments of a site sit in one list in the site's state, and commentsOn picks those
 * of an item by comparing each identifying field. Every call passes through enter first, which
 * refuses callers who can't enter the course of a module and tells whether the caller may
 * moderate. That answer then decides which comments are marked as deletable and which deletions
 * are accepted.
 */
import { enterCourse, teaches } from '../course-access';
import { fullName } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, listOf, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';

/** The thing that comments belong to, in the form in which the app names it. */
export interface CommentedItem {
  /**
   * With 'module', instanceid is the id of a course module, and the rights come from its course.
   * With other levels, only administrators may delete the comments of others.
   */
  contextlevel: string;
  instanceid: number;
  component: string;
  itemid: number;
  area: string;
}

interface SiteComment extends CommentedItem {
  id: number;
  content: string;
  timecreated: number;
  userid: number;
}

const PAGE_SIZE = 15;
/**
 * Counted on the text as sent, before clean removes anything from it.
 */
const MAX_LENGTH = 10_000;

/**
 * Shared by listing and adding, so that a missing area gets the same default in both and a comment
 * is found again under the item it was added to.
 */
const item = { contextlevel: text, instanceid: int, component: text, itemid: int, area: optional(text, '') };

/** All comments of the site, the oldest one first. */
const allComments = (): { list: SiteComment[]; lastId: number } => ({ list: [], lastId: 0 });

/** The comments on an item, the oldest one first. */
export const commentsOn = (item: CommentedItem, site: DemoSite): SiteComment[] =>
  site
    .state(allComments)
    .list.filter((comment) =>
      (Object.keys(item) as (keyof CommentedItem)[]).every((name) => comment[name] === item[name]),
    );

/** Adds a comment. Also used by other files, for things that have comments from the start. */
export function addComment(
  item: CommentedItem,
  content: string,
  username: string,
  { site }: Pick<CallContext, 'site'>,
  daysAgo = 0,
): SiteComment {
  // The counter lives beside the list and only grows, so the id of a deleted comment isn't given
  // out again.
  const comments = site.state(allComments);
  // daysAgo moves the time back in seconds: 2 days are 172,800. The list is therefore in order of
  // adding, which needn't be the order of the times.
  const comment = {
    ...item,
    content,
    id: ++comments.lastId,
    userid: site.user(username).id,
    timecreated: Math.floor(Date.now() / 1000 - daysAgo * 86_400),
  };
  comments.list.push(comment);
  return comment;
}

/** Answers whether the user can delete the comments of others. */
function enter({ contextlevel, instanceid }: CommentedItem, context: CallContext): boolean {
  // Outside modules there is no course to enter, so nobody is refused here.
  if (contextlevel !== 'module') return !!context.user.isAdmin;
  return teaches(context.user, enterCourse(context.site.module(instanceid).course.id, context));
}

/**
 * The delete flag is set for the author as well as for those who may moderate, matching the rule
 * that deletion applies.
 */
function describe({ id, content, timecreated, userid }: SiteComment, isTeacher: boolean, { site, user }: CallContext) {
  return {
    id,
    content,
    format: 0,
    timecreated,
    strftimeformat: '%d %B %Y, %I:%M %p',
    userid,
    fullname: fullName(site.user(userid)),
    delete: isTeacher || userid === user.id,
  };
}

/** Removes HTML that the site never shows. */
export const clean = (html: string): string =>
  html.replace(/<(script|style)[\s\S]*?<\/\1>/gi, '').replace(/\son\w+=("[^"]*"|'[^']*'|\S+)/gi, '');

export const comments: SiteFunctions = {
  core_comment_get_comments: siteFunction({ ...item, page: optional(int, 0) }, ({ page, ...wanted }, context) => {
    const isTeacher = enter(wanted, context);
    // Newest first, with the higher id winning when times are equal. Sorting in place is fine
    // because commentsOn returns a filtered copy, not the stored list. Pages count from 0, so page
    // 1 holds entries 15 to 29, while count covers all pages.
    const found = commentsOn(wanted, context.site).sort((a, b) => b.timecreated - a.timecreated || b.id - a.id);
    return {
      comments: found
        .slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE)
        .map((comment) => describe(comment, isTeacher, context)),
      ...(!context.site.hidesCommentCounts && { count: found.length }),
      perpage: PAGE_SIZE,
      canpost: true,
      warnings: [],
    };
  }),

  core_comment_add_comments: siteFunction(
    { comments: listOf(recordOf({ ...item, content: text })) },
    ({ comments: added }, context) =>
      added.map(({ content, ...target }) => {
        // Rights are worked out for each comment, since one call can address different items.
        const isTeacher = enter(target, context);
        if (!content.trim() || content.length > MAX_LENGTH)
          throw new SiteRefusal('invalidcomment', 'This comment is empty or too long.');
        return describe(addComment(target, clean(content), context.user.username, context), isTeacher, context);
      }),
  ),

  core_comment_delete_comments: siteFunction({ comments: listOf(int) }, ({ comments: ids }, context) => {
    const all = context.site.state(allComments);
    // An unknown id becomes undefined here and is refused in the loop below. All comments are
    // checked before any is removed, so one refusal leaves the whole list as it was.
    const found = ids.map((id) => all.list.find((comment) => comment.id === id));
    for (const comment of found) {
      if (!comment) throw new SiteRefusal('commentnotexists', "One of these comments doesn't exist.");
      // enter runs first even for the author, who therefore still needs access to the course of a
      // module.
      if (!enter(comment, context) && comment.userid !== context.user.id)
        throw new SiteRefusal('nopermissiontodelentry', "You can't delete this comment.");
    }
    // Puts a new array into the shared state object, so code should read list from the state again
    // and not hold on to an old array.
    all.list = all.list.filter(({ id }) => !ids.includes(id));
    return [];
  }),
};
