/*
 * Tests reading tags from a simulated site, turning its HTML into items, and leaving the items of
 * an area to the handler for it. Where caching matters, the requests that reached the site are
 * counted, which tells stored answers from new ones.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreTagListComponent } from './components/list/list';
import { CoreTag } from './services/tag';
import { CoreTagAreaDelegate } from './services/tag-area-delegate';
import { CoreTagHelper } from './services/tag-helper';

const namesOf = ({ received }: { received: { name: string }[] }): string[] => received.map(({ name }) => name);

test('knows whether a site has tags', async () => {
  const { demoSite, site } = await useLoggedInSite();
  expect(CoreTag.areTagsAvailableInSite()).toBe(true);
  site.setConfig({ tool_mobile_disabledfeatures: 'NoDelegate_CoreTag' });
  expect(await CoreTag.areTagsAvailable(site.getId())).toBe(false);

  // Enables the feature again, so that the missing function alone explains the next false. The
  // site info is then fetched anew, as the site object does not notice the change by itself.
  site.setConfig({});
  demoSite.missingFunctions.add('core_tag_get_tag_cloud');
  await site.fetchSiteInfo().then((info) => site.setInfo(info));
  expect(CoreTag.areTagsAvailableInSite(site)).toBe(false);

  CoreSites.unsetCurrentSite();
  expect(CoreTag.areTagsAvailableInSite()).toBe(false);
});

// Two plain clouds make two requests. The search adds a third, its repetition is answered from
// storage, and after the invalidation a fourth is needed.
test('asks the site for the first cloud each time, and for searched tags once', async () => {
  const { demoSite } = await useLoggedInSite();
  expect((await CoreTag.getTagCloud()).tags.map(({ name }) => name)).toContain('C#');
  await CoreTag.getTagCloud();
  const search = () => CoreTag.getTagCloud(0, false, 'name', 'R&');
  expect((await search()).totalcount).toBe(1);
  await search();
  expect(namesOf(demoSite)).toHaveLength(3);
  await CoreTag.invalidateTagCloud(0, false, 'name', 'R&');
  await search();
  expect(namesOf(demoSite)).toHaveLength(4);

  // Booleans are written as 0 or 1, and an empty text leaves nothing between two colons. Reading
  // and invalidating must build the same key.
  expect(CoreTag.getTagCloudKey()).toBe('CoreTag:cloud:0:0:name::0:0:1');
  expect(CoreTag.getTagIndexPerAreaKey(5)).toBe('CoreTag:index:5::0:0:0:0:1');
});

test('gives what carries a tag, page by page', async () => {
  const { demoSite } = await useLoggedInSite();
  const read = async (page: number): Promise<number> => {
    const [area] = await CoreTag.getTagIndexPerArea(0, 'R&D', 1, 0, 0, 0, true, page);
    return CoreTagHelper.parseFeedContent(area.content).length;
  };
  // Three reads make two requests: the second read of page 0 is answered from storage. The pages
  // share one cache key, so it is the parameters that keep them apart.
  expect([await read(0), await read(1), await read(0)]).toEqual([5, 1, 5]);
  expect(demoSite.received).toHaveLength(2);

  // The message shows the name of the tag, or its id when there is no name.
  await expect(CoreTag.getTagIndexPerArea(7)).rejects.toThrow('No tags found for “7”.');
  await expect(CoreTag.getTagIndexPerArea(0, 'x')).rejects.toThrow('No tags found for “x”.');
});

const heading = '<div class="media-heading"><a href="/mod/forum/discuss.php?d=1"> A title </a></div>';
const entry = (body: string, image = ''): string =>
  `<ul class="tag_feed"><li class="media">${image}<div class="media-body">${body}</div></li></ul>`;
const parsed = { heading: 'A title', url: '/mod/forum/discuss.php?d=1', details: [] };

// A line break in a block starts a new detail, inline elements add to the current one, and HTML
// comments and blank lines are left out. So "a", two breaks and "b" give two details. The class
// userpicture decides between avatarUrl and iconUrl.
test.each<[string, string, object[]]>([
  ['nothing', '', []],
  ['another list', entry(heading).replace('tag_feed', ''), []],
  ['a title without a link', entry('<div class="media-heading">A title</div><div>Text</div>'), []],
  ['a link without a title', entry('<div class="media-heading"><a href="/x"> </a></div>'), []],
  [
    'details',
    entry(`${heading}<div>Posted by Ann<br>in <b>Forum</b> A<!-- x --></div><div> </div><div>a<br><br>b</div>`),
    [{ ...parsed, details: ['Posted by Ann', 'in Forum A', 'a', 'b'] }],
  ],
  [
    'a person',
    entry(heading, '<div class="itemimage"><img class="userpicture" src="/p"></div>'),
    [{ ...parsed, avatarUrl: '/p' }],
  ],
  ['an activity', entry(heading, '<div class="itemimage"><img src="/i"></div>'), [{ ...parsed, iconUrl: '/i' }]],
])('reads a feed with %s', (_, html, items) => {
  expect(CoreTagHelper.parseFeedContent(html)).toEqual(items);
});

test('leaves the items of an area to its handler', async () => {
  const { site } = await useLoggedInSite();
  class Items {}
  const handler = {
    name: 'Forum',
    type: 'mod_forum/forum_posts',
    isEnabled: async () => true,
    getComponent: () => Items,
  };
  // The registered handler keeps this same mock, so its behaviour can be changed further down.
  const parseContent = vi.fn((content: string) => content.split(' '));
  CoreTagAreaDelegate.registerHandler({ ...handler, parseContent });
  // The handler was registered after the login, so this event makes the delegate check again which
  // handlers are enabled.
  CoreEvents.trigger(CoreEvents.SITE_UPDATED, site.getInfo()!, site.getId());
  await vi.waitUntil(() => CoreTagAreaDelegate.hasHandler('mod_forum/forum_posts', true));

  const parse = (type: string): Promise<unknown> => CoreTagAreaDelegate.parseContent('mod_forum', type, 'a b');
  expect([await parse('forum_posts'), await parse('other')]).toEqual([['a', 'b'], undefined]);
  expect(await CoreTagAreaDelegate.getComponent('mod_forum', 'forum_posts')).toBe(Items);
  expect([
    CoreTagAreaDelegate.getDisplayNameKey('mod_forum', 'forum_posts'),
    CoreTagAreaDelegate.getDisplayNameKey('core', 'user'),
  ]).toEqual(['addon.mod_forum.tagarea_forum_posts', 'core.tag.tagarea_user']);

  vi.spyOn(console, 'error').mockReturnValue();
  // Thrown directly and not as a rejected promise; the delegate has to turn this into undefined as
  // well.
  parseContent.mockImplementation(() => {
    throw new Error('Unreadable');
  });
  expect(await parse('forum_posts')).toBeUndefined();
});

test('a tag leads to everything else that carries it', () => {
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  // The raw name is passed on, with its capital letter, and the context of the tag instance
  // becomes fromContextId.
  new CoreTagListComponent().openTag({ id: 5, name: 'c#', rawname: 'C#', taginstancecontextid: 9 });
  expect(navigate).toHaveBeenCalledWith('/tag/index', {
    params: { tagId: 5, tagName: 'C#', collectionId: undefined, fromContextId: 9 },
  });
});
