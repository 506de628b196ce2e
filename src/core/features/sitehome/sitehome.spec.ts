/*
 * Checks which entries the settings give, when the front page counts as available, how the news
 * forum is found and which links lead to the page. Each test starts with a fresh login to a demo
 * site, and `setUp` changes that site's settings afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreNavigatorService } from '@/core/services/navigator';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreSiteHomeIndexLinkHandler } from './services/handlers/index-link';
import { CoreSiteHome } from './services/sitehome';

let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

/**
 * Replaces all settings and disabled features of the demo site. The config is then fetched and set
 * again, since the entries are worked out from the stored one.
 */
async function setUp(settings: Record<string, string>, ...disabledFeatures: string[]): Promise<void> {
  Object.assign(demoSite, { settings, disabledFeatures });
  await site.invalidateConfig();
  site.setConfig(await site.getConfig());
}

// In the first row, 9 is unknown and 7 falls away with the search, while 4 becomes 2 and merges
// with the 2 after it. Spaces are ignored in parsing, and the empty end of "1,3," gives NaN, which
// is dropped.
test.each([
  ['6,4,2,9,7', '', 'CoreCourseOptionsDelegate_search', ['LIST_OF_COURSE', 'LIST_OF_CATEGORIES']],
  ['7, 5', '', '', ['COURSE_SEARCH_BOX', 'ENROLLED_COURSES']],
  ['0', '', '', []],
  ['0', '0', '', []],
  ['0', '3', '', ['NEWS_ITEMS']],
  ['1,3,', '3', '', []],
])(
  'with "%s", "%s" news and "%s" switched off, the front page shows %j',
  async (frontpageloggedin, newsitems, disabled, items) => {
    await setUp({ frontpageloggedin, newsitems }, disabled);
    expect(CoreSiteHome.getFrontPageItems(frontpageloggedin)).toEqual(items);
  },
);

test('is there when it has something to show', async () => {
  const home = demoSite.courses[0];
  expect(await CoreSiteHome.isAvailable()).toBe(true);

  // Leaves no blocks, summary or modules, so the settings alone decide below: 5 is a known entry,
  // 1 and 3 are not.
  Object.assign(home, { blocks: [], sections: [{ id: 1, name: 'General', modules: [] }] });
  for (const [frontpageloggedin, isAvailable] of [
    ['5', true],
    ['1,3', false],
  ] as const) {
    await setUp({ frontpageloggedin });
    // Drops stored answers too, so the emptied course is what gets read.
    await site.invalidateWsCache();
    expect(await CoreSiteHome.isAvailable()).toBe(isAvailable);
  }
  await setUp({ frontpageloggedin: '5' }, 'CoreMainMenuDelegate_CoreSiteHome');
  // The switched-off feature wins over the entry 5. For an unknown site the error is caught and
  // the answer is false.
  expect([await CoreSiteHome.isAvailable(), await CoreSiteHome.isAvailable('unknown')]).toEqual([false, false]);
});

test('finds the forum with the news', async () => {
  expect(await CoreSiteHome.getNewsForum()).toMatchObject({ cmid: 101, type: 'news' });
  // Course 5 has no forum of the type "news", which is an error and not an empty answer.
  await expect(CoreSiteHome.getNewsForum(5)).rejects.toThrow('No news forum found');
});

// The site home has the course ID 1, so the same address with 2 isn't taken. Undefined stands for
// links that this handler must leave alone.
test.each([
  ['/index.php', {}],
  ['/index.php?redirect=0#inst12', { blockInstanceId: 12 }],
  ['/?redirect=0', {}],
  ['/course/view.php?id=1', {}],
  ['/course/view.php?id=2', undefined],
  ['/blog/index.php', undefined],
  ['/mod/forum/index.php?id=1', undefined],
  ['/course/index.php?categoryid=4', undefined],
])('a link to %s opens the site home with %j', async (path, params) => {
  CoreContentLinksDelegate.registerHandler(CoreSiteHomeIndexLinkHandler);
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const siteId = site.getId();
  const [action] = await CoreContentLinksDelegate.getActionsFor(site.getURL() + path);
  // Refused links give no action, so `navigate` isn't called and its list of calls stays empty.
  await action?.action(siteId);
  expect(navigate.mock.calls).toEqual(params ? [['/home/site', { preferCurrentTab: false, siteId, params }]] : []);
});
