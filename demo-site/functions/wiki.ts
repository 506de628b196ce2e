/*
 * Serves reads and edits of wikis, whose pages are held in subwikis for a group, a user or
 * everyone. `subwikisOf` derives from the group mode and the wiki mode which subwikis a user can
 * see and edit; `enterSubwiki` and `enterPage` look requests up in its result, so that these rules
 * stay in one place. A subwiki without a record has the id -1 and gets a record with its first
 * page. Editing locks a page through `takePage`; saving goes through it again, writes the next
 * version and releases the lock.
 */
import type { AddonModWikiSubwiki } from '@/addons/mod/wiki/types';
import { byCourses, enterActivity, view } from '../activities';
import { teaches } from '../course-access';
import type { SiteCourse, SiteModule } from '../data/courses';
import { groups as allGroups } from '../data/groups';
import { headingsOf, showPage } from '../data/wiki-html';
import { addPage, addSubwiki, filesArea, type SiteSubwiki, type SiteWikiPage, wikisOf } from '../data/wikis';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';
import { describeTag } from './tag';

/**
 * Identifies a subwiki within its wiki. A `groupid` of 0 means no group, and a `userid` of 0 means
 * that it doesn't belong to a single user.
 */
type Key = Pick<SiteSubwiki, 'groupid' | 'userid'>;

/** How long a page is locked for others when a user begins to edit it, in milliseconds. */
const LOCK_TIME = 60_000;

const firstTitleOf = ({ record }: SiteModule): string => String(record?.['firstpagetitle'] ?? 'Our own bridge');

/** All subwikis that the user can see, including empty ones. */
function subwikisOf(course: SiteCourse, module: SiteModule, { site, user }: CallContext): AddonModWikiSubwiki[] {
  const isTeacher = teaches(user, course);
  const { groupmode = 0, record } = module;
  const isIndividual = record?.['wikimode'] === 'individual';
  const groups = groupmode ? site.state(allGroups).filter(({ courseid }) => courseid === course.id) : [];
  const isOwn = (groupid: number): boolean =>
    !!groups.find(({ id }) => id === groupid)?.members.includes(user.username);
  // Group mode 2 shows all groups to everyone; in another mode with groups, users who don't teach
  // see just their own.
  const seen = groups.filter(({ id }) => isTeacher || groupmode === 2 || isOwn(id));

  // An individual wiki has one key per member of each visible group or, without groups, one per
  // student for teachers and the user's own for others. Otherwise keys stand for groups, plus the
  // shared one where it is visible. With groups 4 and 5 in mode 1, a student of group 4 gets group
  // 4 alone, while a teacher gets 0, 4 and 5.
  let keys: Key[];
  if (isIndividual && groupmode)
    keys = seen.flatMap(({ id, members }) => members.map((name) => ({ groupid: id, userid: site.user(name).id })));
  else if (isIndividual)
    keys = (isTeacher ? course.students : [user.username]).map((name) => ({ groupid: 0, userid: site.user(name).id }));
  else
    keys = [
      ...(!groupmode || groupmode === 2 || isTeacher ? [{ groupid: 0, userid: 0 }] : []),
      ...seen.map(({ id }) => ({ groupid: id, userid: 0 })),
    ];

  const { subwikis } = wikisOf(site);
  const wikiid = module.instance;
  // Teachers can edit everywhere. Others can edit their own individual subwiki, that of a group
  // they belong to, or the shared one if the wiki has no groups; so in group mode 2 a student can
  // read the shared subwiki and those of other groups without being able to edit them.
  return keys.map(({ groupid, userid }) => ({
    id:
      subwikis.find((subwiki) => subwiki.wikiid === wikiid && subwiki.groupid === groupid && subwiki.userid === userid)
        ?.id ?? -1,
    wikiid,
    groupid,
    userid,
    canedit: isTeacher || (userid ? userid === user.id : groupid ? isOwn(groupid) : !groupmode),
  }));
}

/** @throws SiteRefusal If the user can't see the subwiki. */
function enterSubwiki(
  wikiid: number,
  key: Key,
  context: CallContext,
): { module: SiteModule; subwiki: AddonModWikiSubwiki } {
  const { course, module } = enterActivity('wiki', wikiid, context);
  // A negative group id counts as 0, so -1 finds the subwiki without a group. The user id has to
  // match exactly.
  const subwiki = subwikisOf(course, module, context).find(
    ({ groupid, userid }) => groupid === Math.max(key.groupid, 0) && userid === key.userid,
  );
  if (!subwiki) throw new SiteRefusal('cannotviewpage', 'You cannot view this page.');
  return { module, subwiki };
}

/** @throws SiteRefusal If the user can't see the page. */
function enterPage(
  pageid: number,
  context: CallContext,
): { module: SiteModule; subwiki: AddonModWikiSubwiki; page: SiteWikiPage } {
  // This looks through the pages of all wikis, so a valid id says nothing about access;
  // `enterSubwiki` then applies the rules to the page's own subwiki.
  const page = wikisOf(context.site).pages.find(({ id }) => id === pageid);
  if (!page) throw new SiteRefusal('incorrectpageid', 'Page ID is incorrect.');
  return { page, ...enterSubwiki(page.subwiki.wikiid, page.subwiki, context) };
}

/** @throws SiteRefusal If the user can't edit the page, or another user is editing it. */
function takePage(pageid: number, context: CallContext): { module: SiteModule; page: SiteWikiPage } {
  const { site, user } = context;
  const { subwiki, ...found } = enterPage(pageid, context);
  const { locks } = wikisOf(site);
  const lock = locks.get(pageid);
  if (!subwiki.canedit) throw new SiteRefusal('cannoteditpage', 'You cannot edit this page.');
  // The user's own lock and an expired one don't block. A lock until 60000 stops another user at
  // 59999 but not at 60000.
  if (lock && lock.userid !== user.id && lock.until > site.now()) {
    throw new SiteRefusal('pageislocked', 'Somebody else is writing this page right now. Try again in a moment.');
  }
  // Set after the checks, so a refused request doesn't replace the lock of another user. For the
  // holder, a further call starts the full time anew.
  locks.set(pageid, { userid: user.id, until: site.now() + LOCK_TIME });
  return found;
}

/**
 * Gives a new array, so callers can sort it without changing the order of the stored pages.
 */
const pagesOf = ({ site }: CallContext, subwiki: AddonModWikiSubwiki): SiteWikiPage[] =>
  wikisOf(site).pages.filter((page) => page.subwiki.id === subwiki.id);

/** Splits a page into the text of a section and the texts before and after it. */
function cut(content: string, section?: string): [before: string, text: string, after: string] {
  // A missing or empty section means the whole page.
  if (!section) return ['', content, ''];
  const heading = headingsOf(content).find(({ title }) => title === section);
  if (!heading) throw new SiteRefusal('invalidsection', 'Invalid section.');
  // The three parts join up to the original content without gaps, which saving relies on. In a
  // text of 40 characters with a section from 10 to 25, they cover 0 to 9, 10 to 24 and 25 to 39.
  return [content.slice(0, heading.start), content.slice(heading.start, heading.end), content.slice(heading.end)];
}

/** Records a change of the wiki, so that the app knows that its download is outdated. */
const noteChange = (module: SiteModule, { site }: CallContext): void => {
  // The first change creates the list. Times are in seconds, while `site.now()` counts
  // milliseconds.
  (module.updates ??= []).push({ name: 'pages', time: Math.floor(site.now() / 1000) });
};

const PAGE_OPTIONS = recordOf({
  sortby: optional(text, 'title'),
  sortdirection: optional(text, 'ASC'),
  includecontent: optional(flag, true),
});

export const wiki: SiteFunctions = {
  mod_wiki_get_wikis_by_courses: byCourses('wiki', 'wikis', (module) => ({
    wikimode: 'collaborative',
    firstpagetitle: firstTitleOf(module),
  })),

  mod_wiki_get_subwikis: siteFunction({ wikiid: int }, ({ wikiid }, context) => {
    const { course, module } = enterActivity('wiki', wikiid, context);
    return {
      subwikis: subwikisOf(course, module, context).map((subwiki) => ({
        ...subwiki,
        groupid: String(subwiki.groupid),
      })),
      warnings: [],
    };
  }),

  mod_wiki_get_subwiki_pages: siteFunction(
    { wikiid: int, groupid: int, userid: int, options: PAGE_OPTIONS },
    ({ wikiid, options, ...key }, context) => {
      const { module, subwiki } = enterSubwiki(wikiid, key, context);
      // A sign of -1 reverses the comparison; a direction other than "DESC" sorts in ascending
      // order.
      const sign = options.sortdirection === 'DESC' ? -1 : 1;
      const pages = pagesOf(context, subwiki).sort((a, b) => sign * a.title.localeCompare(b.title));
      return {
        pages: pages.map((page) => {
          // Needed even if the content itself isn't sent, because `contentsize` is the length of
          // the page as shown, not as stored.
          const content = showPage(page, context);
          return {
            id: page.id,
            subwikiid: subwiki.id,
            title: toHtml(page.title),
            firstpage: page.title === firstTitleOf(module),
            timemodified: page.modified,
            ...(options.includecontent
              ? { cachedcontent: content, contentformat: 1 }
              : { contentsize: content.length }),
          };
        }),
        warnings: [],
      };
    },
  ),

  mod_wiki_get_subwiki_files: siteFunction(
    { wikiid: int, groupid: int, userid: int },
    ({ wikiid, ...key }, context) => {
      const { site, fileUrl } = context;
      const { subwiki } = enterSubwiki(wikiid, key, context);
      // A subwiki that has no record yet, with the id -1, has no files to list.
      return {
        files:
          subwiki.id > 0
            ? site.files.list(filesArea(subwiki)).map(({ path }) => site.files.describe(path, fileUrl))
            : [],
        warnings: [],
      };
    },
  ),

  mod_wiki_get_page_contents: siteFunction({ pageid: int }, ({ pageid }, context) => {
    const { page, subwiki } = enterPage(pageid, context);
    // The ids of the tag instances are made from the page and the position: the third tag of page
    // 7 gets 7 * 10 + 2 = 72. They stay distinct as long as a page has at most ten tags.
    const { id, title, tags = [] } = page;
    return {
      page: {
        id,
        title: toHtml(title),
        wikiid: subwiki.wikiid,
        subwikiid: subwiki.id,
        groupid: subwiki.groupid,
        userid: subwiki.userid,
        version: page.version,
        cachedcontent: showPage(page, context),
        contentformat: 1,
        caneditpage: subwiki.canedit,
        tags: tags.map((name, index) => ({
          id: describeTag(name, context).tagid,
          name: name.toLowerCase(),
          rawname: name,
          tagcollid: 1,
          taginstanceid: id * 10 + index,
        })),
      },
      warnings: [],
    };
  }),

  mod_wiki_get_page_for_editing: siteFunction(
    { pageid: int, section: optional(text), lockonly: optional(flag) },
    ({ pageid, section, lockonly }, context) => {
      // With `lockonly`, the call just takes or renews the lock, and the reply holds the version
      // without the content.
      const { page } = takePage(pageid, context);
      const [, content] = cut(page.content, section);
      const { version, format = 'html' } = page;
      return { pagesection: { version, ...(!lockonly && { content, contentformat: format }) } };
    },
  ),

  mod_wiki_edit_page: siteFunction(
    { pageid: int, content: text, section: optional(text) },
    ({ pageid, content, section }, context) => {
      // Taking the page again refuses the save if the lock has run out and another user holds the
      // page by now.
      const { page, module } = takePage(pageid, context);
      // The section is looked up in the current content, so it must still have the title under
      // which it was opened. Its old text is skipped, and the parts around it are kept.
      const [before, , after] = cut(page.content, section);
      Object.assign(page, {
        content: before + content + after,
        version: page.version + 1,
        modified: Math.floor(context.site.now() / 1000),
      });
      // Otherwise others would have to wait until the lock runs out.
      wikisOf(context.site).locks.delete(pageid);
      noteChange(module, context);
      return { pageid, warnings: [] };
    },
  ),

  mod_wiki_new_page: siteFunction(
    {
      title: text,
      content: text,
      contentformat: optional(text),
      subwikiid: optional(int, 0),
      wikiid: optional(int, 0),
      userid: optional(int, 0),
      groupid: optional(int, 0),
    },
    ({ title, content, subwikiid, ...place }, context) => {
      const { site } = context;
      // The id of a subwiki on record wins; with 0 or an unknown id, the wiki, group and user of
      // the request name the place.
      const known = wikisOf(site).subwikis.find(({ id }) => id === subwikiid);
      const key = known ?? place;
      const { module, subwiki } = enterSubwiki(key.wikiid, key, context);
      if (!subwiki.canedit) throw new SiteRefusal('cannoteditpage', 'You cannot edit this page.');
      if (!title.trim()) throw new SiteRefusal('titleshouldnotbeempty', 'The title should not be empty.');
      // Titles are compared exactly and within this subwiki, so another subwiki can have a page of
      // the same title.
      if (pagesOf(context, subwiki).some((page) => page.title === title))
        throw new SiteRefusal('pageexists', 'This page already exists.');

      // Comes after all checks, so that a refused request doesn't leave an empty subwiki behind.
      const own =
        wikisOf(site).subwikis.find(({ id }) => id === subwiki.id) ??
        addSubwiki(site, subwiki.wikiid, subwiki.groupid, subwiki.userid);
      noteChange(module, context);
      return { pageid: addPage(site, own, title, content).id, warnings: [] };
    },
  ),

  mod_wiki_view_wiki: view('wiki', 'wikiid'),

  mod_wiki_view_page: siteFunction({ pageid: int }, ({ pageid }, context) => {
    // Called for its checks alone: it throws if the page doesn't exist or the user can't see it.
    enterPage(pageid, context);
    return { status: true, warnings: [] };
  }),
};
