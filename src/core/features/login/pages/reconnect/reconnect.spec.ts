/*
 * Opens the reconnect page for an account that the app has already stored, and checks the new
 * login, leaving, and which picture is shown. `beforeEach` logs in and keeps the id that `open`
 * passes on. Tests change the session or the site before they call `open`, as the page reads that
 * state while it is created and loaded.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreConstants } from '@/core/constants';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { logIn } from '@/testing/demo-site';
import { currentPage, eventually, expectPath, fill, submit, useLoginPages, watchErrors } from '../../testing';

let demoSite: DemoSite, siteId: string;

beforeEach(async () => {
  demoSite = await useLoginPages();
  siteId = (await logIn(demoSite, 'student')).getId();
});
afterEach(() => {
  // The configuration is shared between tests, so the sites that the last table adds must not stay
  // in it.
  CoreConstants.CONFIG.sites = [];
});

/**
 * The given parameters come after `siteId`, so a test can replace the id, as the one with `gone`
 * does.
 */
const open = (params?: Record<string, unknown>) =>
  CoreNavigator.navigate('/login/reconnect', { params: { siteId, ...params }, reset: true });

it('brings the user back to where the session ended, also when the site has another address by now', async () => {
  demoSite.accounts.expireTokens();
  const site = CoreSites.getRequiredCurrentSite();
  const redirectOptions = { params: { course: { id: 7 } } };
  // The address differs as text but leads to the same server, as `/moved/..` resolves to the root.
  // An account looked up by address would not be found with it.
  demoSite.publicConfig = { sitename: 'Kestro Demo', httpswwwroot: `${demoSite.url}/moved/..` };
  await open({ redirectPath: 'course/7', redirectOptions });
  await fill('password', 'quince');
  expect(currentPage().textContent).toContain('Your session has ended.');
  await submit();

  await expectPath('/main');
  expect(['redirectPath', 'redirectOptions'].map((name) => CoreNavigator.getRouteParam(name))).toEqual([
    'course/7',
    redirectOptions,
  ]);
  // The same id and a single stored account show that the session was renewed in place and no
  // second account was added.
  expect([CoreSites.getCurrentSiteId(), site.isLoggedOut(), await CoreSites.getSitesIds()]).toEqual([
    siteId,
    false,
    [siteId],
  ]);
});

it('asks for the password also while nothing else is known of the site', async () => {
  await CoreSites.setSiteLoggedOut(siteId);
  // Makes the request for the public settings fail, which `checkSiteConfig` has to survive.
  demoSite.missingFunctions.add('tool_mobile_get_public_config');
  await open();
  await fill('password', 'quince');
  expect(currentPage().textContent).not.toMatch(/Your session|Lisbon/);
  await submit();
  await expectPath('/main');
});

describe('leaving', () => {
  it('keeps the account', async () => {
    await open();
    await fill('password', 'qu');
    // The page leaves on `keyup`; a `keydown` alone would only be held back.
    currentPage()
      .querySelector('ion-content')!
      .dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
    await expectPath('/login/sites');
    expect([CoreSites.isLoggedIn(), await CoreSites.getSitesIds()]).toEqual([false, [siteId]]);
  });

  it('is all that remains when the account is gone', async () => {
    const showErrorModal = watchErrors();
    // Loading an unknown account throws in `ngOnInit`, which shows one error and then leaves.
    await open({ siteId: 'gone' });
    await expectPath('/login/sites');
    expect(showErrorModal).toHaveBeenCalledOnce();
  });
});

it.each([
  [0, 'core-user-avatar'],
  [2, '.core-login-site-logo'],
])('with %i sites of its own, the app shows %s', async (count, shown) => {
  // The page asks for the available sites: with a count of 0 the slice is empty and the user's
  // picture is shown, with 2 it is the logo.
  CoreConstants.CONFIG.sites = ['a', 'b'].slice(0, count).map((name) => ({ name, url: `https://${name}.example` }));
  await open();
  await eventually(() =>
    expect(currentPage().querySelector('.core-login-site')?.firstElementChild?.matches(shown)).toBe(true),
  );
});
