/*
 * Serves the tag collections, the tag cloud and the index of tagged items per area. Tag ids aren't
 * stored: an id is the one-based position of a name in a list that is rebuilt for each call, so
 * ids can shift when tags come or go. A request resolves a name, `areasOf` gathers its modules,
 * posts and people, and the result is either counted for the cloud or rendered as HTML, one page
 * at a time.
 */
import { isEnrolled } from '../course-access';
import { profileOf } from '../data/profiles';
import { TAGS } from '../data/tags';
import { fullName } from '../data/users';
import { toHtml } from '../escape';
import { forumsOf } from '../forums/discussions';
import { findablePosts } from '../forums/findable-posts';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

const PAGE_LENGTH = 5;
/**
 * The `size` of a tag in the cloud grows by 2 per item up to this limit: 4 items give 8, and from
 * 10 items on it stays at 20.
 */
const MAX_SIZE = 20;
/** The ids of the two tag collections: tags that a teacher has checked, and interests of users. */
const CHECKED = 1;
const INTERESTS = 2;

const tagindex = recordOf({
  id: optional(int, 0),
  tag: optional(text, ''),
  tc: int,
  ta: int,
  excl: flag,
  from: int,
  ctx: int,
  rec: flag,
  page: int,
});

/**
 * `toFeed` puts these texts into its markup as they are, so `title` and `details` must already be
 * HTML. It also prepends the site's address to `url`, which must therefore be a path.
 */
interface TaggedItem {
  image: string;
  url: string;
  title: string;
  details: string;
}

/**
 * Splitting an empty text gives one empty entry; the filter drops it, so a user without interests
 * adds no tag.
 */
const interestsOf = (username: string): string[] =>
  (profileOf(username).interests ?? '').split(', ').filter((name) => name);

/** The names of all tags of the site. The id of a tag is its position in this list. */
function namesOf({ site }: CallContext): string[] {
  // The order fixes the ids: checked tags come first, so a new tag in a post or a profile doesn't
  // move them. A set keeps the first occurrence, so a repeated name keeps its earliest place.
  const names = [
    ...Object.keys(TAGS),
    ...forumsOf(site).posts.flatMap(({ tags = [] }) => tags),
    ...site.users.flatMap(({ username }) => interestsOf(username)),
  ];
  return [...new Set(names)];
}

/**
 * A name in `TAGS` counts as checked even if its list of modules is empty, because an empty array
 * is truthy.
 */
const collectionOf = (name: string): number => (TAGS[name] ? CHECKED : INTERESTS);
const indexUrl = (name: string, { site }: CallContext): string =>
  `${site.url}/tag/index.php?tc=${collectionOf(name)}&tag=${encodeURIComponent(name)}`;

/** A tag in the form in which it is listed with items. */
export const describeTag = (
  name: string,
  context: CallContext,
): { tagid: number; displayname: string; urls: { view: string } } => ({
  tagid: namesOf(context).indexOf(name) + 1,
  displayname: name,
  urls: { view: indexUrl(name, context) },
});

const iconOf = (modname: string, { site }: CallContext): string =>
  `${site.url}/theme/image.php/boost/${modname}/1/monologo?filtericon=1`;

function taggedModules(name: string, context: CallContext): TaggedItem[] {
  // Names that come from posts or interests alone have no entry in `TAGS` and give no modules.
  return (TAGS[name] ?? []).map((id) => {
    const { course, module } = context.site.module(id);
    return {
      image: iconOf(module.modname, context),
      url: `/mod/${module.modname}/view.php?id=${id}`,
      title: toHtml(module.name),
      details: toHtml(course.fullname),
    };
  });
}

function taggedPosts(name: string, context: CallContext): TaggedItem[] {
  const { site, user } = context;
  // Tags are read from the stored posts, while `findablePosts` decides what this user can find in
  // the enrolled courses. Matching the ids keeps the posts that are in both.
  const tagged = new Set(
    forumsOf(site)
      .posts.filter(({ tags }) => tags?.includes(name))
      .map(({ id }) => id),
  );
  return findablePosts(
    site.courses.filter((course) => isEnrolled(user, course)),
    context,
  )
    .filter(({ result }) => tagged.has(result.itemid))
    .map(({ result: { docurl, title, coursefullname, userfullname } }) => ({
      image: iconOf('forum', context),
      url: docurl.slice(site.url.length),
      title,
      details: `${userfullname}<br>${coursefullname}`,
    }));
}

/** A list of items as HTML, in the form that the site uses on its own pages. */
function toFeed(items: TaggedItem[], { site }: CallContext): string {
  const entries = items.map(
    ({ image, url, title, details }) => `<li class="media">
    <div class="itemimage"><img src="${image}" alt=""></div>
    <div class="media-body"><div class="media-heading"><a href="${site.url}${url}">${title}</a></div><div class="muted">${details}</div></div>
  </li>`,
  );
  return `<ul class="tag_feed media-list">${entries.join('')}</ul>`;
}

/** All items with a tag, one HTML text for each type of items. */
function areasOf(name: string, context: CallContext) {
  const { site } = context;
  const people = site.users.filter(({ username }) => interestsOf(username).includes(name));
  const describePeople = (page: typeof people): string =>
    page
      .map(
        (person) =>
          `<div class="user-box"><a href="${site.url}/user/profile.php?id=${person.id}">${fullName(person)}</a></div>`,
      )
      .join('');
  // Each entry pairs its items with the function that can render them. The cast hides the item
  // types so that callers can treat the areas alike, which requires that an entry's `describe`
  // gets items of that same entry.
  return [
    { ta: 3, component: 'core', itemtype: 'course_modules', items: taggedModules(name, context), describe: toFeed },
    { ta: 8, component: 'mod_forum', itemtype: 'forum_posts', items: taggedPosts(name, context), describe: toFeed },
    { ta: 1, component: 'core', itemtype: 'user', items: people, describe: describePeople },
  ] as {
    ta: number;
    component: string;
    itemtype: string;
    items: object[];
    describe(page: object[], context: CallContext): string;
  }[];
}

export const tag: SiteFunctions = {
  core_tag_get_tag_collections: siteFunction({}, () => ({
    collections: [
      { id: CHECKED, name: '', isdefault: true, component: null, sortorder: 0, searchable: true, customurl: null },
      {
        id: INTERESTS,
        name: 'Interests',
        isdefault: false,
        component: null,
        sortorder: 1,
        searchable: true,
        customurl: null,
      },
    ],
    warnings: [],
  })),

  core_tag_get_tag_cloud: siteFunction(
    { tagcollid: int, isstandard: flag, limit: int, sort: text, search: text, fromctx: int, ctx: int, rec: flag },
    ({ tagcollid, search, limit }, context) => {
      // Collection 0 stands for both: for an interest the accepted values are 0 and 2. An empty
      // search matches every name.
      const found = namesOf(context).filter(
        (name) => name.toLowerCase().includes(search.toLowerCase()) && [0, collectionOf(name)].includes(tagcollid),
      );
      // The limit applies in id order, before the sorting: "zoo", "art", "bee" with a limit of 2
      // gives "art", "zoo". `totalcount` still tells how many names matched before the cut.
      const tags = found
        .slice(0, limit)
        .sort((a, b) => a.localeCompare(b))
        .map((name) => {
          // Posts are counted as this user can find them, so the count can differ between users.
          const count = areasOf(name, context).reduce((sum, { items }) => sum + items.length, 0);
          return {
            name,
            viewurl: indexUrl(name, context),
            flag: 0,
            isstandard: false,
            count,
            size: Math.min(MAX_SIZE, count * 2),
          };
        });
      return { tags, tagscount: tags.length, totalcount: found.length };
    },
  ),

  core_tag_get_tagindex_per_area: siteFunction(
    { tagindex },
    ({ tagindex: { id, tag: wanted, ta: wantedArea, page } }, context) => {
      const names = namesOf(context);
      // An id other than 0 wins over the name, and id 1 is `names[0]`. An id outside the list
      // gives undefined and is refused like an unknown name.
      const name = id ? names[id - 1] : names.find((candidate) => candidate === wanted);
      if (!name) throw new SiteRefusal('notagsfound', 'No tags found');

      const first = page * PAGE_LENGTH;
      // An area is left out if it has nothing on this page. With 7 items, page 0 shows five and
      // links to page 1, which shows the items at 5 and 6 without a further link; for page 2, 7 >
      // 10 fails and the area is dropped. A wanted area of 0 lets all areas through.
      return areasOf(name, context)
        .filter(({ ta, items }) => [0, ta].includes(wantedArea) && items.length > first)
        .map(({ ta, component, itemtype, items, describe }) => ({
          tagid: names.indexOf(name) + 1,
          ta,
          component,
          itemtype,
          title: `Tagged with "${name}"`,
          content: describe(items.slice(first, first + PAGE_LENGTH), context),
          hascontent: 1,
          nextpageurl: items.length > first + PAGE_LENGTH ? `${indexUrl(name, context)}&ta=${ta}&page=${page + 1}` : '',
        }));
    },
  ),
};
