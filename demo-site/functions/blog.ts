/*
 * Answers the requests for blog entries. Each stored entry must pass the reading rights of the
 * user and all wanted filters; the remaining ones are sorted, cut to a page and only then turned
 * into the form of the response. Entries keep just the names of their tags, so both filtering and
 * describing ask the tag functions for the ids.
 */
import type { AddonBlogEntry } from '@/addons/blog/types';
import { isEnrolled, teaches } from '../course-access';
import { blogArea, blogOf, type SiteBlogEntry } from '../data/blog';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, listOf, oneOf, optional, recordOf } from '../parameters';
import { describeTag } from './tag';

const filters = optional(
  listOf(
    recordOf({ name: oneOf('userid', 'courseid', 'cmid', 'entryid', 'groupid', 'tagid', 'tag', 'search'), value: int }),
  ),
  [],
);
type Filters = { name: string; value: number }[];

/** Drafts can only be read by their authors, and entries of a course only by its users. */
function canRead({ publishstate, userid, courseid }: SiteBlogEntry, { site, user }: CallContext): boolean {
  // Comes first so that authors can read their own drafts, and their entries in courses they no
  // longer belong to.
  if (userid === user.id) return true;
  // An entry without a matching course belongs to the whole site, and anyone can read it unless it
  // is a draft.
  const course = site.courses.find(({ id }) => id === courseid);
  return publishstate !== 'draft' && (!course || isEnrolled(user, course) || teaches(user, course));
}

function matches(entry: SiteBlogEntry, wanted: Filters, context: CallContext): boolean {
  // The filters are combined with "and". An empty list lets every entry through.
  return wanted.every(({ name, value }) => {
    if (name === 'entryid') return entry.id === value;
    if (name === 'tagid') return entry.tags.some((tag) => describeTag(tag, context).tagid === value);
    // Entries belong to no group, so a groupid filter is ignored. The ids of user, course and
    // module are compared with the entry's field of the same name.
    return name === 'groupid' || entry[name as 'userid' | 'courseid' | 'cmid'] === value;
  });
}

function describe(entry: SiteBlogEntry, context: CallContext): AddonBlogEntry & Record<string, unknown> {
  const { site, fileUrl } = context;
  const filesIn = (area: 'attachment' | 'post') =>
    site.files.list(blogArea(entry, area)).map(({ path }) => site.files.describe(path, fileUrl));
  // The taginstanceid is built from the entry and the position of the tag: the second tag of entry
  // 12 gets 12 * 10 + 1 = 121. These ids stay distinct as long as an entry has at most ten tags.
  return {
    id: entry.id,
    module: 'blog',
    userid: entry.userid,
    courseid: entry.courseid,
    groupid: 0,
    moduleid: 0,
    coursemoduleid: entry.cmid,
    subject: toHtml(entry.subject),
    summary: entry.summary,
    summaryformat: 1,
    content: null,
    uniquehash: entry.uniquehash,
    rating: 0,
    format: 0,
    summaryfiles: filesIn('post'),
    attachmentfiles: filesIn('attachment'),
    publishstate: entry.publishstate,
    created: entry.created,
    lastmodified: entry.lastmodified,
    usermodified: null,
    tags: entry.tags.map((name, index) => ({
      id: describeTag(name, context).tagid,
      name: name.toLowerCase(),
      rawname: name,
      isstandard: false,
      tagcollid: 1,
      taginstanceid: entry.id * 10 + index,
      flag: 0,
    })),
  };
}

export const blog: SiteFunctions = {
  core_blog_get_entries: siteFunction(
    { filters, page: optional(int, 0), perpage: optional(int, 10) },
    ({ filters: wanted, page, perpage }, context) => {
      // Rights and filters apply before paging, so totalentries counts all matches and not just
      // those of the page. Pages start at 0: page 1 with 10 per page holds the entries at index 10
      // to 19.
      const all = blogOf(context.site)
        .filter((entry) => canRead(entry, context) && matches(entry, wanted, context))
        .sort((a, b) => b.created - a.created);
      return {
        entries: all.slice(page * perpage, (page + 1) * perpage).map((entry) => describe(entry, context)),
        totalentries: all.length,
        warnings: [],
      };
    },
  ),

  core_blog_view_entries: siteFunction({ filters }, () => ({ status: true, warnings: [] })),
};
