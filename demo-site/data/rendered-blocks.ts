/*
 * Turns a block of the site into the form that the app gets, and makes the HTML of some kinds of
 * blocks. `describeBlock` looks up the block's name in `RENDERED_BLOCKS` and calls the function
 * found there with the site, which supplies the address for links and the list of users. A block
 * whose name isn't in the table keeps the title and HTML that the caller passes.
 */
import type { CoreCourseBlock } from '@/core/features/course/types';
import type { DemoSite } from '../site';
import { TAGS } from './tags';
import { fullName } from './users';

export interface RenderedBlock {
  title?: string;
  /** HTML, as on the site's own pages. */
  content?: string;
  footer?: string;
}

/** A round badge with two colours and a number. */
const badge = (inner: string, outer: string, text: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><circle cx="50" cy="50" r="46" fill="${outer}"/><circle cx="50" cy="50" r="36" \
fill="${inner}"/><text x="50" y="62" font-family="sans-serif" font-size="34" font-weight="700" text-anchor="middle" fill="#fff">${text}</text></svg>`,
  )}`;

/**
 * All three texts go in as they are, so they must already be HTML, and an `&` in the URL has to be
 * written as `&amp;`.
 */
const listItem = (url: string, text: string, date: string): string =>
  `<li class="post"><div class="head clearfix"><div class="date">${date}</div></div><div class="info"><a href="${url}">${text}</a></div></li>`;

/** Blocks for which the site only sends HTML and no data, by name. */
const RENDERED_BLOCKS: Record<string, ((site: DemoSite) => RenderedBlock) | undefined> = {
  // The places come from the order of the rows, which therefore have to be sorted by grade: index
  // 0 becomes "1." for 97%.
  activity_results: ({ url }) => ({
    title: 'The strongest bridges',
    content: `<h3><a href="${url}/mod/quiz/view.php?id=231">What holds an arch</a></h3><table class="grades"><caption>The 3 highest grades:</caption><tbody>\
${[
  ['Kofi Mensah', '97%'],
  ['Ada Marsh', '93%'],
  ['Priya Raman', '88%'],
]
  .map(
    ([name, grade], index) => `<tr><td class="number">${index + 1}.</td>\
<td class="name">${name}</td><td class="grade">${grade}</td></tr>`,
  )
  .join('')}</tbody></table>`,
  }),

  // Encoding turns the `+` of `A+` into `%2B`, since a plain `+` in a query is commonly read as a
  // space. The picture is a data URL and is encoded too, because the `#` of a colour would
  // otherwise start a fragment. The last item of a row is a flag: an empty text adds nothing, and
  // `x` adds the mark of an expired badge.
  badges: ({ url }) => ({
    content: `<ul class="badges">${[
      ['#2b388f', '#8f9ae6', 'A+', 'Arch builder', ''],
      ['#1c7440', '#8ad1a5', '5', 'Five days in a row', 'x'],
    ]
      .map(
        ([
          inner,
          outer,
          text,
          name,
          expired,
        ]) => `<li><a href="${url}/badges/badge.php?hash=${encodeURIComponent(text)}"><span class="badge-image-wrapper"><img class="badge-image" \
src="${badge(inner, outer, text)}" alt="">${expired && '<span class="expireimage"></span>'}</span><span class="badge-name">${name}</span></a></li>`,
      )
      .join('')}</ul>`,
  }),

  // Gives no title, so the caller's title remains, or an empty one.
  news_items: ({ url }) => ({
    content: `<ul class="unlist">${listItem(`${url}/mod/forum/discuss.php?d=1`, 'The library stays open late in January', '21 Dec, 09:12')}\
${listItem(`${url}/mod/forum/discuss.php?d=2`, 'New bicycles to borrow', '18 Dec, 16:40')}</ul>`,
    footer: `<a href="${url}/mod/forum/view.php?id=101">Older topics ...</a><br><a href="${url}/rss/file.php">RSS feed for site news</a>`,
  }),

  // Lists all users of the site, whenever they were last there, so the number agrees with the
  // length of the list.
  online_users: ({ url, users }) => ({
    content: `<div class="info">${users.length} online users (last 5 minutes)</div><ul class="list">${users
      .map(
        (user) => `<li class="listentry"><div class="user">\
<a href="${url}/user/view.php?id=${user.id}&amp;course=1" title="now"><span class="userinitials size-30">${user.firstname[0]}${user.lastname[0]}</span>\
${fullName(user)}</a></div><div class="uservisibility"><a href="#">Hide me</a></div></li>`,
      )
      .join('')}</ul>`,
  }),

  recent_activity: ({ url }) => ({
    content: `<div class="activityhead">Activity since Monday, 21 December 2026, 08:00</div><h3 class="main">New forum posts:</h3><ul class="unlist">\
<li><div class="head"><div class="date">22 Dec, 17:05</div><div class="name">Kofi Mensah</div></div><div class="info"><a href="${url}/mod/forum/discuss.php?d=3">\
"A viaduct behind the station"</a></div></li></ul>`,
  }),

  // Needs nothing from the site, as its links lead elsewhere. The index keeps them apart, starting
  // with `news/0`.
  rss_client: () => ({
    title: 'Bridges in the news',
    content: `<ul class="list no-overflow">${['A footbridge that folds itself up', 'How to move a bridge by night']
      .map(
        (text, index) => `<li>\
<div class="link"><a href="https://example.com/news/${index}">${text}</a></div></li>`,
      )
      .join('')}</ul>`,
  }),

  // The size class grows with the number of modules that have the tag: 4 modules give `s12`.
  tags: ({ url }) => ({
    content: `<div class="tag_cloud"><ul class="inline-list">${Object.entries(TAGS)
      .map(
        ([name, modules]) => `<li><a class="standardtag s${modules.length * 3}" \
href="${url}/tag/index.php?tag=${encodeURIComponent(name)}">${name.replace('&', '&amp;')}</a></li>`,
      )
      .join(' ')}</ul></div>`,
  }),
};

/**
 * A block in the form that the app gets.
 *
 * @param contents Title and HTML. Absent if the app doesn't ask for them.
 */
export function describeBlock(
  block: Pick<CoreCourseBlock, 'instanceid' | 'name' | 'region' | 'weight' | 'configs'>,
  contents: RenderedBlock | undefined,
  site: DemoSite,
): CoreCourseBlock {
  // Later spreads win. The values of `block` replace the defaults above them. In the contents,
  // empty texts give way to the caller's, and those to the ones from `RENDERED_BLOCKS`, so `tags`
  // replaces the HTML but keeps a caller's title. `contentformat` and `files` come last and can't
  // be replaced. If `contents` is undefined, the spread adds nothing and the key is absent.
  return {
    positionid: null,
    collapsible: true,
    dockable: false,
    visible: true,
    configs: [],
    ...block,
    ...(contents && {
      contents: {
        title: '',
        content: '',
        footer: '',
        ...contents,
        ...RENDERED_BLOCKS[block.name]?.(site),
        contentformat: 1,
        files: [],
      },
    }),
  };
}
