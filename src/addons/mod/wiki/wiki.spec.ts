/*
 * Tests the wiki against a demo site: reading, writing pages with and without a connection,
 * syncing, choosing a subwiki, links and downloads. Each test logs in through `useSite`, which
 * also brings the wiki schema for the offline store. Most helpers aim at one subwiki, `TOWN`, so
 * that a page written by `store` is the one that `sync` sends and `titles` then finds. Outcomes
 * are checked at both ends: what the demo site received or holds, and what still waits in the app.
 */
import { expect, test } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { wikisOf } from '../../../../demo-site/data/wikis';
import { GREETING } from '../../../../demo-site/text-filter';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSync } from '@/core/services/sync';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { replaceEditLinks } from './classes/edit-links';
import { saveNewPage } from './classes/save-new-page';
import { AddonModWikiSubwikiList } from './classes/subwiki-list';
import { ADDON_MOD_WIKI_AUTO_SYNCED, ADDON_MOD_WIKI_COMPONENT, type AddonModWikiAutoSyncData } from './constants';
import { ADDON_MOD_WIKI_SCHEMA } from './services/database';
import { AddonModWikiCreateLinkHandler } from './services/handlers/create-link';
import { AddonModWikiEditLinkHandler } from './services/handlers/edit-link';
import { AddonModWikiIndexLinkHandler } from './services/handlers/index-link';
import { AddonModWikiPageOrMapLinkHandler } from './services/handlers/page-or-map-link';
import { AddonModWikiPrefetchHandler } from './services/handlers/prefetch';
import { AddonModWiki } from './services/wiki';
import { AddonModWikiOffline } from './services/wiki-offline';
import { AddonModWikiSync } from './services/wiki-sync';
import type { AddonModWikiPickerEntry } from './types';

/** "Our town, in our words" in the practice room, with the subwiki of all; and "Maps & tales of each region". */
const COURSE = 90;
/**
 * The id of the course module, which `getWiki` and `syncWiki` take. `WIKI` is the id of the wiki
 * itself, and the two are not interchangeable.
 */
const CM = 9335;
const WIKI = 10335;
const TOWN = 21;
const REGIONS = 10337;
const NEW_PAGE = 'mod_wiki_new_page';

const useSite = (user = 'aino') => useLoggedInSite(user, { schemas: [ADDON_MOD_WIKI_SCHEMA] });
/**
 * Gives the parameters of each call of one function in the order of arrival; without a second
 * argument, of the calls that create a page.
 */
const sent = ({ received }: DemoSite, function_ = NEW_PAGE) =>
  received.filter(({ name }) => name === function_).map(({ params }) => params);
const town = { subwikiId: TOWN, wikiId: WIKI, userId: 0, groupId: 0 };
/**
 * Writes straight to the offline store, so a test can have a waiting page without first staging a
 * lost connection.
 */
const store = (title: string, text = `About ${title}`) => AddonModWikiOffline.saveNewPage(title, text, TOWN, WIKI);
const sync = () => AddonModWikiSync.syncSubwiki(TOWN, WIKI, 0, 0);
/**
 * Reads through the service and its cache. Tests call this before a sync as well, so that the
 * later call also shows that the sync has renewed the list.
 */
const titles = async () => (await AddonModWiki.getSubwikiPages(WIKI)).map(({ title }) => title);
const stored = async () => (await AddonModWikiOffline.getAllNewPages()).map(({ title }) => title);

test('reads pages, and names subwikis as the site wants it', async () => {
  const { demoSite } = await useSite();
  const { id, firstpagetitle } = await AddonModWiki.getWiki(COURSE, CM);
  expect([id, firstpagetitle]).toEqual([WIKI, 'Welcome']);
  // This wiki has a subwiki for everybody (group 0) and one for each of three groups.
  expect((await AddonModWiki.getSubwikis(REGIONS)).map(({ groupid }) => groupid)).toEqual([0, 91, 92, 93]);
  await AddonModWiki.getSubwikiPages(WIKI, { groupId: 0 });
  // The group 0 given above arrives as '-1', and ids and flags travel as strings. There is exactly
  // one call, so reading the wiki and its subwikis did not ask for pages.
  expect(sent(demoSite, 'mod_wiki_get_subwiki_pages')).toEqual([
    {
      wikiid: `${WIKI}`,
      groupid: '-1',
      userid: '0',
      options: { sortby: 'title', sortdirection: 'ASC', includecontent: '0' },
    },
  ]);
  // A course module that is not found has to reject; a caller does not get an undefined wiki.
  await expect(AddonModWiki.getWiki(COURSE, 1)).rejects.toThrow();
});

test('a new page goes to its subwiki, or makes it', async () => {
  const { demoSite } = await useSite();
  const pageId = await AddonModWiki.newPageOnline('A', 'a', town);
  // Only the request counts here, so a failure of the call itself is swallowed. With the subwiki
  // id -1, the request names the place by wiki, user and group and has no `subwikiid`.
  await AddonModWiki.newPageOnline('Our region', 'b', { subwikiId: -1, wikiId: REGIONS, groupId: 91 }).catch(
    () => undefined,
  );
  const place = { contentformat: 'html' };
  expect(sent(demoSite)).toEqual([
    { ...place, title: 'A', content: 'a', subwikiid: `${TOWN}` },
    { ...place, title: 'Our region', content: 'b', wikiid: `${REGIONS}`, userid: '0', groupid: '91' },
  ]);
  // Nothing has read this page since it was made, so without the site its text can only come from
  // what the app kept when creating it.
  demoSite.offline = true;
  expect(await AddonModWiki.getPageContents(pageId)).toMatchObject({ title: 'A', cachedcontent: 'a' });
});

test('a page waits until the site has it, and a refusal does not take it away', async () => {
  const { demoSite } = await useSite();
  // These two reads fill the cache while the site can be reached. The title check on 'Welcome'
  // below runs without a connection and needs the list of pages.
  await AddonModWiki.getSubwikis(WIKI);
  await AddonModWiki.getSubwikiPages(WIKI);
  playConnection('none');
  // The result -1 means that the page was stored in the app; a page that the site has made gives
  // its positive id.
  expect(await AddonModWiki.newPage('Tram', 'One', town)).toBe(-1);
  await expect(AddonModWiki.newPage('Welcome', 'x', town)).rejects.toThrow('title already');
  expect(await stored()).toEqual(['Tram']);

  playConnection('wifi');
  // Here the site answers, but with an error. That rejects, unlike an unreachable site, which
  // leads to -1.
  demoSite.failNext('nope', { functionName: NEW_PAGE });
  await expect(AddonModWiki.newPage('Tram', 'Two', town)).rejects.toMatchObject({ errorcode: 'nope' });
  // The stored text is still 'One': the refused 'Two' has neither replaced nor removed it.
  expect(await AddonModWikiOffline.getNewPage('Tram', TOWN, WIKI, -1)).toMatchObject({
    cachedcontent: 'One',
    userid: 0,
  });

  // The device has wifi but the site does not respond, which is treated like having no connection.
  // Once the site is back, 'Four' is accepted and the waiting copy goes.
  demoSite.offline = true;
  expect(await AddonModWiki.newPage('Tram', 'Three', town)).toBe(-1);
  demoSite.offline = false;
  expect(await AddonModWiki.newPage('Tram', 'Four', town)).toBeGreaterThan(0);
  expect(await stored()).toEqual([]);
});

test('a page that has arrived without an answer can still be changed where it waits', async () => {
  const { demoSite } = await useSite();
  // The site carries out the call, but its answer is lost and it stays unreachable until `offline`
  // is reset. The app therefore gets -1 for a page that already exists.
  demoSite.breaksAfter = NEW_PAGE;
  expect(await AddonModWiki.newPage('Tram', GREETING, town)).toBe(-1);
  demoSite.offline = false;
  expect(await saveNewPage('Tram', '<p>Two</p>', 'Tram', town)).toBeGreaterThan(0);
  for (const [title, text] of [
    ['Bus', '<p>Three</p>'],
    ['Boat', '<p>One<img src="a.png"></p>'],
  ]) {
    // Each round leaves '<p>One</p>' on the site and a newer text waiting under the same title.
    // The sync has to recognise its own earlier page and update it, without a warning.
    demoSite.breaksAfter = NEW_PAGE;
    await AddonModWiki.newPage(title, '<p>One</p>', town);
    demoSite.offline = false;
    await store(title, text);
  }
  expect((await sync()).warnings).toEqual([]);
  // The pattern is only anchored at the start, so a numbered copy such as 'Bus (2)' would be found
  // too. Three texts for three titles prove that no copy was made.
  const texts = wikisOf(demoSite)
    .pages.filter(({ title }) => /^(Tram|Bus|Boat)/.test(title))
    .map(({ content }) => content);
  expect([texts, await stored()]).toEqual([['<p>Two</p>', '<p>Three</p>', '<p>One<img src="a.png"></p>'], []]);
});

test('the background sync sends each page once, and screens learn of it', async () => {
  const { demoSite } = await useSite();
  const events: AddonModWikiAutoSyncData[] = [];
  CoreEvents.on(ADDON_MOD_WIKI_AUTO_SYNCED, (data) => events.push(data));
  await titles();
  await store('One');
  await store('Two');

  // While something else holds the block of this subwiki, a sync refuses to start, and it must be
  // released with the same component and id.
  const block = AddonModWikiSync.getSubwikiBlockId(TOWN, WIKI);
  CoreSync.blockOperation(ADDON_MOD_WIKI_COMPONENT, block);
  await expect(sync()).rejects.toThrow('being worked on');
  CoreSync.unblockOperation(ADDON_MOD_WIKI_COMPONENT, block);

  // The error meets 'One', the first page sent. In a sync, a refusal drops the stored page and
  // reports it under `discarded`, whereas `newPage` keeps a page that was already waiting.
  demoSite.failNext('nope', { functionName: NEW_PAGE, message: 'Not here' });
  await AddonModWikiSync.syncAllWikis(undefined, true);
  // `toMatchObject` also compares the length of arrays, so this expects one event for the subwiki
  // and not one for each page.
  expect(events).toMatchObject([
    {
      subwikiId: TOWN,
      created: [{ title: 'Two' }],
      discarded: [{ title: 'One', warning: expect.stringContaining('Not here') }],
    },
  ]);
  expect([await stored(), await titles()]).toEqual([[], expect.arrayContaining(['Two'])]);

  // The forced run above has just synced this wiki. Without `true`, the next run skips it, while
  // `syncWiki` further down sends the page regardless.
  await store('Three');
  await AddonModWikiSync.syncAllWikis();
  // not sent, as the wiki was synced a moment ago
  expect(await stored()).toEqual(['Three']);
  expect(await AddonModWikiSync.syncWiki(WIKI, COURSE, CM)).toMatchObject({
    updated: true,
    subwikis: { [TOWN]: { created: [{ title: 'Three' }] } },
  });
});

test('a page that was written before the site had its subwiki goes with the others', async () => {
  await useSite();
  // Subwiki 0 means that the id was not known when the page was written. Such a page is stored
  // under its wiki alone, and `syncWiki` must pick it up from there.
  await AddonModWikiOffline.saveNewPage('Tram', 'One', 0, WIKI);
  expect(await AddonModWikiSync.syncWiki(WIKI, COURSE, CM)).toMatchObject({ updated: true });
  expect([await stored(), await titles()]).toEqual([[], expect.arrayContaining(['Tram'])]);
});

test('a sync that breaks off keeps what was not sent, and shows what was', async () => {
  const { demoSite } = await useSite();
  await titles();
  await store('One');
  await store('Two');
  // This error counts as a break-off and not as a refusal of the page: the sync rejects, 'One'
  // goes on waiting, and 'Two' still arrives and shows in the list.
  demoSite.failNext('sitemaintenance', { functionName: NEW_PAGE });
  await expect(sync()).rejects.toThrow();
  expect([await stored(), await titles()]).toEqual([['One'], expect.arrayContaining(['Two'])]);
});

test('two people write a page with one title offline, and both texts are there', async () => {
  const { demoSite } = await useSite();
  // The titles and texts hold an ampersand, headings and wiki links, so that comparing them with
  // what the site has is tested on more than plain words.
  await store('Tram & rail', '<h3>Mine</h3><p>See [[Welcome]]</p>');
  await store('Bus', '<h3>Bus</h3><p>It [[stops]]</p>');
  const { pages } = wikisOf(demoSite);
  // `pages` is the array of the demo site itself, so what is pushed here exists on the site before
  // the sync begins.
  const theirs = { subwiki: pages[0].subwiki, version: 1, modified: 1 };
  pages.push({ ...theirs, id: 900, title: 'Tram & rail', content: 'Theirs' });
  // the site has the same page, as only its answer was lost
  pages.push({ ...theirs, id: 901, title: 'Bus', content: '<h3>Bus</h3><p>It [[stops]]</p>' });

  // 'Tram & rail' is taken by another text (900), so the own page becomes 'Tram & rail (2)' with
  // the next id, 902, and a warning names it with the ampersand escaped. 'Bus' has the same text
  // on the site, so the existing id 901 is reported and nothing is added.
  const { created, warnings } = await sync();
  expect([created, warnings]).toEqual([
    expect.arrayContaining([
      { title: 'Tram & rail', pageId: 902 },
      { title: 'Bus', pageId: 901 },
    ]),
    [expect.stringContaining('“Tram &amp; rail (2)”')],
  ]);
  expect(pages.filter(({ title }) => /^(Tram|Bus)/.test(title)).map(({ title }) => title)).toEqual([
    'Tram & rail',
    'Bus',
    'Tram & rail (2)',
  ]);
});

/**
 * Builds a picker entry whose texts follow from its ids: `entry(22, 2, true, 7)` is named '2:7'
 * and labelled 'G2'. An id of 0 is a subwiki that does not exist yet.
 */
const entry = (id: number, groupid: number, canedit: boolean, userid = 0): AddonModWikiPickerEntry => ({
  id,
  groupid,
  userid,
  canedit,
  name: `${groupid}:${userid}`,
  groupLabel: `G${groupid}`,
});

// Each row gives the entries, whether it is a group wiki, whether there are users in groups, the
// id to be selected, and the expected labels with their sizes. In the first row 22 wins over the
// editable entry with id 0, as it already exists. In the second, id 0 is selected because it
// belongs to user 7, although 20 exists.
test.each([
  [
    'groups',
    [entry(20, 0, false), entry(0, 1, true), entry(22, 2, true), entry(23, 3, false)],
    true,
    false,
    22,
    [
      ['', 1],
      ['My groups', 2],
      ['Other groups', 1],
    ],
  ],
  ['people', [entry(20, 0, false, 8), entry(0, 0, true, 7)], false, false, 0, [['', 2]]],
  [
    'people in groups',
    [entry(20, 1, false, 8), entry(21, 1, false, 9), entry(22, 2, true, 7)],
    false,
    true,
    22,
    [
      ['G1', 2],
      ['G2', 1],
    ],
  ],
] as const)(
  'offers the subwikis of %s, and begins with the own one',
  async (_title, entries, isGroupWiki, hasUsersInGroups, chosen, groups) => {
    await useSite();
    const list = new AddonModWikiSubwikiList();
    // The entries are readonly through `as const`, so a copy is passed. The 7 is the current user,
    // whose own subwiki should be selected.
    list.fillSubwikiData([...entries], isGroupWiki, hasUsersInGroups, 7);
    expect([list.subwikiSelected, list.subwikis.map(({ label, subwikis }) => [label, subwikis.length])]).toEqual([
      chosen,
      groups,
    ]);
  },
);

test('screens find the first one of their tab', async () => {
  await useSite();
  const first = '/main/home/mod_wiki/1';
  const next = '/main/home/mod_wiki/2';
  AddonModWiki.wikiPageOpened(WIKI, first);
  AddonModWiki.wikiPageOpened(WIKI, next);
  const home = () =>
    [first, next, '/main/more/x', '/login'].map((path) => AddonModWiki.getFirstWikiPageOpened(WIKI, path));
  // A screen gets the path of an earlier one only within its own tab: `next` finds `first`, while
  // `first` itself and paths elsewhere get undefined.
  expect(home()).toEqual([undefined, first, undefined, undefined]);
  AddonModWiki.wikiPageClosed(WIKI, first);
  expect(home()).toEqual([undefined, undefined, undefined, undefined]);
  // The service outlives the screens, so the last path is closed too and no open page of this wiki
  // is left behind.
  AddonModWiki.wikiPageClosed(WIKI, next);
});

test('links of the site lead into the app', async () => {
  await useSite();
  // The relative address is completed with the wiki folder of the site, and the leading space is
  // dropped.
  expect(replaceEditLinks(' <a href="edit.php?pageid=5">x</a>')).toBe(
    '<a href="https://demo.example/mod/wiki/edit.php?pageid=5">x</a>',
  );
  const handlers = [
    AddonModWikiIndexLinkHandler,
    AddonModWikiCreateLinkHandler,
    AddonModWikiEditLinkHandler,
    AddonModWikiPageOrMapLinkHandler,
  ];
  // Gives the positions in `handlers` of those that both match the address and are enabled for its
  // parameters. More than one number would mean that handlers compete for a link.
  const opens = (url: string): number[] => {
    const params = Object.fromEntries(new URLSearchParams(url.split('?')[1]));
    return handlers.flatMap((handler, index) =>
      handler.handles(url) && handler.isEnabled('', url, params) ? [index] : [],
    );
  };
  // An `id` beside `pageid` makes it a link to the activity (0); `pageid` alone leads to the page
  // (3). For the map, option 5 is accepted, and option 6 is left to no handler.
  expect(
    [
      'view.php?pageid=9&id=5',
      'view.php?pageid=9',
      'map.php?pageid=9',
      'map.php?pageid=9&option=5',
      'map.php?pageid=9&option=6',
      'create.php?swid=1',
      'edit.php?pageid=1',
    ].map((page) => opens(`/mod/wiki/${page}`)),
  ).toEqual([[0], [3], [3], [3], [], [1], [2]]);
  // The group '0' must come out as the number 0 and not be dropped for being falsy.
  expect(AddonModWikiIndexLinkHandler.getPageParams('', { group: '0', uid: '7' })).toEqual({ groupId: 0, userId: 7 });
});

test('a download reads what has changed, and all again once it was removed', async () => {
  const { demoSite, site } = await useSite();
  const module = await CoreCourse.getModule(CM, COURSE);
  const { DOWNLOADED, NOT_DOWNLOADED } = CoreConstants;
  const download = async (): Promise<number> => {
    // Emptied in place, since the demo site holds this array. The count then covers this download
    // alone.
    demoSite.received.length = 0;
    await AddonModWikiPrefetchHandler.prefetch(module, COURSE);
    return sent(demoSite, 'mod_wiki_get_page_contents').length;
  };
  const { pages } = wikisOf(demoSite);
  const count = pages.filter(({ subwiki }) => subwiki.id === TOWN).length;
  expect(await download()).toBe(count);
  // Page times are in seconds and the clock is in milliseconds. Rounding up and adding one puts
  // the change after the download: 1000500 ms gives 1002 s.
  pages[0].modified = Math.ceil(demoSite.now() / 1000) + 1;
  expect(await download()).toBe(1);
  // Sets the status that a removed download has. Although no page has changed since, all of them
  // must be read again.
  await CoreFilepool.storePackageStatus(site.getId(), NOT_DOWNLOADED, ADDON_MOD_WIKI_COMPONENT, CM);
  expect(await download()).toBe(count);
  expect(await CoreFilepool.getPackageStatus(site.getId(), ADDON_MOD_WIKI_COMPONENT, CM)).toBe(DOWNLOADED);
});
