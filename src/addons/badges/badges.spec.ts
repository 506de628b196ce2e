/*
 * Tests badges against a demo site, from the answer of the web service to the page, the
 * notification handler and the profile handler. Each test logs in afresh and, where caching
 * matters, counts the requests that the site received. Navigation is replaced by spies, so no real
 * route is opened.
 */
import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { giveBadge } from '../../../demo-site/data/badges';
import { CoreUserHandlerContext } from '@/core/features/user/services/user-delegate';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigatorService } from '@/core/services/navigator';
import { useLoggedInSite } from '@/testing/demo-site';
import { getBadgeDetails } from './classes/badge-details';
import { AddonBadgesIssuedBadgePage } from './pages/issued-badge/issued-badge';
import { AddonBadges } from './services/badges';
import { AddonBadgesPushClickHandler } from './services/handlers/push-click';
import { AddonBadgesUserHandler } from './services/handlers/user';

const ADA = 3;
const NOTICE = { notif: 1, kestrocomponent: 'kestro', name: 'badgerecipientnotice' };

// Each badge is checked twice: the alignment that the service returns, and the rows made from it.
// One named competency gives 1 and 1. A competency without a name makes the alignment undefined,
// so its group is missing too. An empty list gives 0 and 0, as that group stays to show its text
// for no rows.
test.each([
  [
    'only older names',
    { alignment: undefined, competencies: [{ targetname: 'A', targeturl: 'https://a.example' }] },
    1,
  ],
  ['nothing to show', { alignment: undefined, competencies: [{ targeturl: 'https://a.example' }] }, undefined],
  ['an empty list', { alignment: [] }, 0],
])('a badge with %s has the right skills', async (_, more, expected) => {
  const { demoSite } = await useLoggedInSite();
  giveBadge(demoSite, 'student', 'new', 'New', more);
  const badge = (await AddonBadges.getUserBadges(0, ADA)).find(({ uniquehash }) => uniquehash === 'new')!;
  expect([
    badge.alignment?.length,
    getBadgeDetails(badge).find(({ title }) => title === 'addon.badges.alignment')?.rows.length,
  ]).toEqual([expected, expected]);
});

// The list is stored before the badge is given, so the page first looks into a list that lacks it.
test('a badge that is newer than the stored list is shown, and asked for once when there is none', async () => {
  const { demoSite } = await useLoggedInSite('student', { schemas: [USER_SITE_SCHEMA] });
  await AddonBadges.getUserBadges(0, ADA);
  giveBadge(demoSite, 'student', 'new', 'New & shiny', { issuername: 'Arts & crafts' });
  const open = async (hash: string) => {
    vi.spyOn(TestBed.inject(CoreNavigatorService), 'getRouteParam').mockImplementation((name) =>
      name === 'badgeHash' ? (hash as never) : undefined,
    );
    // The page calls `inject(ActivatedRoute)` in its constructor, so it has to be created inside
    // an injection context that provides one.
    const injector = Injector.create({
      parent: TestBed.inject(Injector),
      providers: [{ provide: ActivatedRoute, useValue: {} }],
    });
    const page = runInInjectionContext(injector, () => new AddonBadgesIssuedBadgePage());
    // Swiping isn't tested here, and `ngOnInit` waits for this call.
    vi.spyOn(page.badges, 'start').mockResolvedValue();
    await page.ngOnInit();
    page.ngOnDestroy();
    return [page.badge?.name, page.details[0]?.rows[0].value];
  };
  expect([await open('new'), await open('of somebody else')]).toEqual([
    ['New & shiny', 'Arts & crafts'],
    [undefined, undefined],
  ]);
  // One request fills the store, one looks again for the new badge, and one looks again for the
  // unknown hash: 3. A fourth would mean that a missing badge is asked for repeatedly.
  expect(demoSite.received.filter(({ name }) => name === 'core_badges_get_user_badges')).toHaveLength(3);
});

// The notice to a recipient counts by its name alone, the notice to a creator needs the hash of a
// badge, and neither counts without `notif`.
test.each([
  [{ ...NOTICE }, true],
  [{ ...NOTICE, notif: undefined }, false],
  [{ ...NOTICE, name: 'badgecreatornotice' }, false],
  [{ ...NOTICE, name: 'badgecreatornotice', customdata: { hash: 'a' } }, true],
])('a notification %j is about badges: %s', async (notification, isOne) => {
  const { site } = await useLoggedInSite();
  expect(await AddonBadgesPushClickHandler.handles({ ...notification, site: site.getId() })).toBe(isOne);
});

test('a notice without a badge opens a fresh list', async () => {
  const { site, demoSite } = await useLoggedInSite();
  const siteId = site.getId();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  await AddonBadges.getUserBadges(0, ADA);
  await AddonBadgesPushClickHandler.handleClick({ ...NOTICE, site: siteId, usertoid: String(ADA) });
  await AddonBadges.getUserBadges(0, ADA);
  await AddonBadgesPushClickHandler.handleClick({ ...NOTICE, site: siteId, customdata: { hash: 'A+' } });
  // The first list is one request. The click without a hash drops the stored list, so reading it
  // again makes 2; the click with a hash goes straight to that badge and adds none.
  expect([demoSite.received.length, navigate.mock.calls]).toEqual([
    2,
    [
      ['/badges', { siteId }],
      ['/badges/A+', { siteId }],
    ],
  ]);
});

// Each pair holds the user menu first and the course second. Turning badges off in the course
// options affects the course alone.
test('a site takes badges out of the menu, or out of profiles', async () => {
  const { site } = await useLoggedInSite();
  const { COURSE, USER_MENU } = CoreUserHandlerContext;
  const contexts = (badges?: boolean) =>
    Promise.all(
      [USER_MENU, COURSE].map((context) =>
        AddonBadgesUserHandler.isEnabledForContext(context, 2, badges === undefined ? undefined : { badges }),
      ),
    );
  expect([await contexts(), await contexts(false)]).toEqual([
    [true, true],
    [true, false],
  ]);
  // The plain name removes badges from profiles and leaves the menu; the name with `:account` does
  // the reverse.
  site.setConfig({ ...site.getStoredConfig(), tool_mobile_disabledfeatures: 'CoreUserDelegate_AddonBadges' });
  expect(await contexts()).toEqual([true, false]);
  site.setConfig({ ...site.getStoredConfig(), tool_mobile_disabledfeatures: 'CoreUserDelegate_AddonBadges:account' });
  expect(await contexts()).toEqual([false, true]);
});
