import { TAGS } from '../data/tags';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, optional, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

const COLLECTION = 1, MODULES_AREA = 3, PAGE_LENGTH = 5;
const NAMES = Object.keys(TAGS);

const tagindex = recordOf({
  id: optional(int, 0), tag: optional(text, ''), tc: int, ta: int, excl: flag, from: int, ctx: int, rec: flag, page: int,
});

const indexUrl = (name: string, { site }: CallContext): string => `${site.url}/tag/index.php?tc=${COLLECTION}&tag=${encodeURIComponent(name)}`;

/** The items as the site lists them on its own pages. */
function describeItems(ids: number[], { site }: CallContext): string {
  const entries = ids.map((id) => {
    const { course, module: { modname, name } } = site.module(id);
    return `<li class="media">
      <div class="itemimage"><img src="${site.url}/theme/image.php/boost/${modname}/1/monologo" alt=""></div>
      <div class="media-body">
        <div class="media-heading"><a href="${site.url}/mod/${modname}/view.php?id=${id}">${name}</a></div>
        <div class="muted">${course.fullname}</div>
      </div>
    </li>`;
  });
  return `<ul class="tag_feed media-list">${entries.join('')}</ul>`;
}

export const tag: SiteFunctions = {
  core_tag_get_tag_collections: siteFunction({}, () => ({
    collections: [{ id: COLLECTION, name: '', isdefault: true, component: null, sortorder: 0, searchable: true, customurl: null }],
    warnings: [],
  })),

  core_tag_get_tag_cloud: siteFunction(
    { tagcollid: int, isstandard: flag, limit: int, sort: text, search: text, fromctx: int, ctx: int, rec: flag },
    ({ search, limit }, context) => {
      const found = NAMES.filter((name) => name.toLowerCase().includes(search.toLowerCase()));
      const tags = found.slice(0, limit).map((name) => ({ name, viewurl: indexUrl(name, context), flag: 0, isstandard: false, count: TAGS[name].length, size: 10 }));
      return { tags, tagscount: tags.length, totalcount: found.length };
    },
  ),

  core_tag_get_tagindex_per_area: siteFunction({ tagindex }, ({ tagindex: { id, tag: wanted, page } }, context) => {
    const name = id ? NAMES[id - 1] : NAMES.find((candidate) => candidate === wanted);
    if (!name) throw new SiteRefusal('notagsfound', 'No tags found');

    const ids = TAGS[name], first = page * PAGE_LENGTH, hasMore = ids.length > first + PAGE_LENGTH;
    return [{
      tagid: NAMES.indexOf(name) + 1,
      ta: MODULES_AREA,
      component: 'core',
      itemtype: 'course_modules',
      title: `Activities tagged with "${name}"`,
      content: describeItems(ids.slice(first, first + PAGE_LENGTH), context),
      hascontent: 1,
      nextpageurl: hasMore ? `${indexUrl(name, context)}&page=${page + 1}` : '',
    }];
  }),
};
