/*
 * Checks the login helper as a whole, from browser log-ins and identity providers to expired
 * sessions, account lists, password resets and sign-up forms. Tests that need an account first log
 * in to a demo site, whose state they can change and read, while spies stand in for browsers,
 * navigation, the clock and random numbers. What the helper stores between calls is read back
 * through CoreConfig. The tests also change the shared CoreConstants.CONFIG, so its members are
 * copied at the start and written back after each test.
 */
import { SecurityContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER } from 'rxjs';
import { Md5 } from 'ts-md5';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { CoreSiteLoginType } from '@/core/classes/site/constants';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import type { CoreFixedSite } from '@/core/environment';
import { CoreConfig } from '@/core/services/config';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { DomSanitizer } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { IN_APP_BROWSER, type InAppBrowserOptions, SYSTEM_BROWSER } from '@/device';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreLoginHelper } from './login-helper';

const config = { ...CoreConstants.CONFIG };
afterEach(() => {
  // Object.assign can't remove a member that the copy lacks, so this one is reset by name. It
  // comes before the spread so that a configured value would win.
  Object.assign(CoreConstants.CONFIG, { displayqroncredentialscreen: undefined, ...config });
});

const publicConfig = (members: Partial<CoreSitePublicConfig>): CoreSitePublicConfig => ({
  wwwroot: 'https://school.example',
  ...members,
});

describe('logging in through a browser', () => {
  beforeEach(async () => {
    await useLoggedInSite();
    // Makes the passport predictable: 0x10000000 is 2^28, so the random share is 2^28 * 2^21 /
    // 2^53 = 0.0625, and times 1000 that gives 62.5.
    vi.spyOn(crypto, 'getRandomValues').mockReturnValue(new Uint32Array([0x10000000, 0]));
  });

  it('accepts the signed answer to the log-in that was started, once', async () => {
    const siteUrl = 'https://school.example';
    const redirect = { redirectPath: 'course/7' };
    expect(await CoreLoginHelper.prepareForSSOLogin(siteUrl, undefined, undefined, redirect, { oauthsso: 3 })).toBe(
      `${siteUrl}/admin/tool/mobile/launch.php?service=kestro_mobile_app&passport=62.5&urlscheme=didavivirevad&oauthsso=3`,
    );

    // some sites sign with the address that has the other protocol
    const answer = `${Md5.hashStr('http://school.example62.5')}:::T1`;
    // The stored address has https, so the first comparison fails and the one with http matches.
    // The result carries the address that was signed, not the stored one. The answer has only two
    // parts, which leaves privateToken undefined.
    expect(await CoreLoginHelper.validateBrowserSSOLogin(answer)).toEqual({
      siteUrl: 'http://school.example',
      token: 'T1',
      privateToken: undefined,
      redirectPath: 'course/7',
      ssoUrlParams: { oauthsso: 3 },
    });
    // The first call has deleted the launch data, so even a correctly signed answer can't be used
    // again.
    await expect(CoreLoginHelper.validateBrowserSSOLogin(answer)).rejects.toThrow('No launch data stored.');
  });

  it('refuses an answer that somebody else has signed', async () => {
    await CoreLoginHelper.prepareForSSOLogin('https://school.example');
    // Signed with the passport 1 instead of 62.5, so the signature matches neither the https nor
    // the http form of the address.
    await expect(
      CoreLoginHelper.validateBrowserSSOLogin(`${Md5.hashStr('https://school.example1')}:::T1`),
    ).rejects.toThrow('unexpected');
    // The data are taken out of the store before the signature is compared, so a refused answer
    // uses up the log-in too.
    expect(await CoreConfig.has(CoreConstants.LOGIN_LAUNCH_DATA)).toBe(false);
  });

  it('goes on outside of the app with the address that leads back to it', async () => {
    // The opened window only needs an `on` method here; NEVER means that it doesn't report any
    // event.
    const openInApp = vi.spyOn(TestBed.inject(IN_APP_BROWSER), 'open').mockReturnValue({ on: () => NEVER } as never);
    const openOutside = vi.spyOn(TestBed.inject(SYSTEM_BROWSER), 'open').mockResolvedValue();
    await CoreLoginHelper.openBrowserForSSOLogin('https://school.example', CoreSiteLoginType.EMBEDDED);
    const [url, , options] = openInApp.mock.lastCall!;
    // The callback is given the page that the user has reached, but has to open the launch address
    // instead, as only that one carries the passport and the scheme of the app.
    await (options as InAppBrowserOptions).openOutside!('https://school.example/login/index.php');
    expect(openOutside).toHaveBeenCalledExactlyOnceWith(url);
  });
});

it("offers the identity providers of the site itself that it hasn't switched off", () => {
  const provider = (id: string, root = 'https://school.example') => ({
    name: id,
    url: `${root}/auth/oauth2/login.php?id=${id}`,
  });
  // Answers the names of the providers that are left for a given text of disabled features. The
  // fourth provider has its login page on another host than wwwroot.
  const offered = (disabled: string) =>
    CoreLoginHelper.getValidIdentityProviders(
      publicConfig({
        tool_mobile_disabledfeatures: disabled,
        identityproviders: [provider('1'), provider('12'), provider('(3'), provider('4', 'https://else.example')],
      }),
    ).map(({ name }) => name);

  // Ids have to match as a whole: switching off 12 must not hide 1. The id "(3" would be an
  // invalid pattern if it got into a regular expression unescaped. Provider 4 is left out because
  // of its host.
  expect(offered('NoDelegate_IdentityProvider_12')).toEqual(['1', '(3']);
  // The plural name without an id switches off all of them at once.
  expect(offered('NoDelegate_IdentityProviders')).toEqual([]);
});

describe('configured sites', () => {
  const sites: CoreFixedSite[] = ['a', 'b'].map((name) => ({ name, url: `https://${name}.example/lms` }));
  beforeEach(async () => {
    await useLoggedInSite();
  });

  it('are the only ones allowed', async () => {
    // Has to run before the sites are configured: the same address is refused at the end of this
    // test, once the list exists.
    expect(await CoreLoginHelper.isSiteUrlAllowed('https://b.example')).toBe(true);
    CoreConstants.CONFIG.sites = sites;
    expect(await CoreLoginHelper.isSiteUrlAllowed('http://B.example/lms/')).toBe(true);
    expect(await CoreLoginHelper.isSiteUrlAllowed('https://www.b.example/lms')).toBe(true);
    expect(await CoreLoginHelper.isSiteUrlAllowed('https://b.example')).toBe(false);
  });

  it('decide where an account is added; those for testing count only when they are switched on', async () => {
    expect(await CoreLoginHelper.getAddSiteRouteInfo(true)).toEqual({
      route: '/login/site',
      params: { showKeyboard: true },
    });
    // Only the first site counts while the second is marked as staging, so there is nothing to
    // choose and the route leads straight to its credentials page.
    CoreConstants.CONFIG.sites = [sites[0], { ...sites[1], staging: true }];
    expect(await CoreLoginHelper.getAddSiteRouteInfo()).toEqual({
      route: '/login/credentials',
      params: { siteUrl: sites[0].url },
    });
    // Now both sites count, so the user has to choose again.
    await CoreConfig.set('stagingSites', 1);
    expect(await CoreLoginHelper.getAddSiteRouteInfo()).toMatchObject({ route: '/login/site' });
  });

  // Without a setting, QR log-in needs exactly one configured site and a code type other than 1. A
  // setting of true offers it even with no site, and false withholds it even with one.
  it.each([
    [undefined, 1, 2, true],
    [undefined, 1, undefined, true],
    [undefined, 1, 1, false],
    [undefined, 2, 2, false],
    [true, 0, 2, true],
    [false, 1, 2, false],
  ])(
    'with the setting %s, %d sites and a code of type %s, QR log-in is offered: %s',
    async (setting, count, type, offered) => {
      Object.assign(CoreConstants.CONFIG, { displayqroncredentialscreen: setting, sites: sites.slice(0, count) });
      // Scanning is reported as possible, so that only the setting, the number of sites and the
      // type decide the result.
      vi.spyOn(TestBed.inject(CoreUtilsProvider), 'canScanQR').mockReturnValue(true);
      expect(await CoreLoginHelper.displayQRInCredentialsScreen(type)).toBe(offered);
    },
  );
});

describe('the session of the current site', () => {
  let demoSite: DemoSite, navigate: ReturnType<typeof vi.spyOn>;
  beforeEach(async () => {
    ({ demoSite } = await useLoggedInSite());
    navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigate').mockResolvedValue(true);
  });

  it('leads to the page for the password when it has expired, once', async () => {
    // Joins the event to its handler, so that an expiry announced while the session is checked can
    // lead to a navigation.
    CoreEvents.on(CoreEvents.SESSION_EXPIRED, (data) => void CoreLoginHelper.sessionExpired(data));
    const siteId = CoreSites.getCurrentSiteId();
    const redirect = { redirectPath: 'course/7' };
    // An expiry of an account that isn't the current one must not take the user away from the
    // page.
    await CoreLoginHelper.sessionExpired({ siteId: 'another' });
    expect(CoreLoginHelper.isSiteLoggedOut()).toBe(false);
    expect(navigate).not.toHaveBeenCalled();

    await CoreSites.setSiteLoggedOut(siteId);
    // The redirect is handed over only here, yet must arrive in the parameters of the reconnect
    // page. Asking a second time must not navigate again.
    expect(CoreLoginHelper.isSiteLoggedOut(redirect)).toBe(true);
    expect(CoreLoginHelper.isSiteLoggedOut(redirect)).toBe(true);
    expect(navigate).toHaveBeenCalledExactlyOnceWith('/login/reconnect', {
      reset: true,
      params: { siteId, ...redirect },
    });
  });

  it('goes on once the user has agreed to the policy', async () => {
    // Logs in as a user whose session is held up by the policy; from here on the current site id
    // belongs to that account.
    await logIn(demoSite, 'policy');
    await CoreLoginHelper.sitePolicyNotAgreed();
    expect(navigate).toHaveBeenCalledWith('/login/sitepolicy', {
      reset: true,
      params: { siteId: CoreSites.getCurrentSiteId() },
    });

    expect(await CoreLoginHelper.getSitePolicy()).toContain('policy.html');
    await CoreLoginHelper.acceptSitePolicy();
    // Read from the demo site rather than from the app, which shows that the agreement has arrived
    // there.
    expect(demoSite.user('policy').sessionProblem).toBeUndefined();
  });

  it('ends when the user wants to add an account', async () => {
    await CoreLoginHelper.goToAddSite(true, true);
    expect(CoreSites.isLoggedIn()).toBe(false);
    // Compares only the last navigation, so an earlier one during the log-out would not matter.
    expect(navigate).toHaveBeenLastCalledWith('/login/site', { reset: true, params: { showKeyboard: true } });
  });

  it('ends when an expired one is given up, but not while a log-in is coming back', async () => {
    // Acts as if the reconnect page were open. The first checkLogout still keeps the account,
    // because its session hasn't expired; the second one finds both conditions met and logs out.
    vi.spyOn(TestBed.inject(CoreNavigatorService), 'isCurrent').mockReturnValue(true);
    await CoreLoginHelper.checkLogout();
    expect(CoreSites.getCurrentSite()).toBeDefined();
    CoreSites.getRequiredCurrentSite().setLoggedOut(true);
    await CoreLoginHelper.checkLogout();
    expect(CoreSites.getCurrentSite()).toBeUndefined();
  });
});

it('groups the accounts by site, and forgets a group with its last account', async () => {
  const { demoSite, site: student } = await useLoggedInSite();
  await logIn(demoSite, 'teacher');
  const info = student.getInfo()!;
  // Reuses the student's info with another address, which gives a third account that belongs to a
  // group of its own.
  await CoreSites.addSite('other', 'https://other.example', 't', { ...info, siteurl: 'https://other.example' });

  const list = await CoreLoginHelper.getAccountsList(student.id);
  // The count includes the current account, although that one is in neither sameSite nor
  // otherSites. The badge is 0 when no counter is available.
  expect(list).toMatchObject({
    count: 3,
    currentSite: { id: student.id },
    sameSite: [{ fullname: 'Tomás Ribeiro', badge: 0 }],
    otherSites: [[{ id: 'other' }]],
  });
  // This was the only account of its group, so the group has to go as well; an empty one would
  // remain as a site without accounts.
  await CoreLoginHelper.deleteAccountFromList(list, list.otherSites[0][0]);
  expect(list).toMatchObject({ count: 2, otherSites: [], sameSite: [{}] });
  expect(await CoreSites.getSitesIds()).toHaveLength(2);
});

describe('forgotten passwords', () => {
  it('can be reset in the app where the site knows how', async () => {
    const { demoSite } = await useLoggedInSite();
    expect(await CoreLoginHelper.canRequestPasswordReset(demoSite.url)).toBe(true);
    expect(await CoreLoginHelper.requestPasswordReset(demoSite.url, 'student')).toMatchObject({
      status: 'emailresetconfirmsent',
    });
    demoSite.missingFunctions.add('core_auth_request_password_reset');
    expect(await CoreLoginHelper.canRequestPasswordReset(demoSite.url)).toBe(false);
    // A site that can't be reached gives false instead of a rejection, so callers need no error
    // handling for it.
    demoSite.offline = true;
    expect(await CoreLoginHelper.canRequestPasswordReset(demoSite.url)).toBe(false);
  });

  it('are remembered for an hour', async () => {
    await useLoggedInSite();
    await CoreLoginHelper.passwordResetRequested('https://a.example');
    expect(await CoreLoginHelper.wasPasswordResetRequestedRecently('https://a.example')).toBe(true);
    // The argument is worked out while the spy still passes calls on, so the clock stops at the
    // real time plus 3600000 ms. A request exactly one hour old no longer counts as recent.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3600000);
    expect(await CoreLoginHelper.wasPasswordResetRequestedRecently('https://a.example')).toBe(false);
    // With its last entry gone, the whole setting is deleted rather than stored empty.
    await CoreLoginHelper.cleanUpPasswordResets();
    expect(await CoreConfig.has('password-resets')).toBe(false);
  });
});

it('shows only what a site asks for at sign-up, by category', () => {
  const field = (categoryid: number, shortname: string, signup = 1) => ({
    categoryid,
    shortname,
    signup,
    categoryname: `C${categoryid}`,
  });
  // Categories are ordered by number, so 2 comes before 10 although 10 is given first, while
  // fields keep their given order. Field c has signup 0 and is dropped.
  expect(
    CoreLoginHelper.formatProfileFieldsForSignup([field(10, 'a'), field(2, 'b'), field(2, 'c', 0), field(10, 'd')]),
  ).toMatchObject([
    { id: 2, name: 'C2', fields: [{ shortname: 'b' }] },
    { id: 10, fields: [{ shortname: 'a' }, { shortname: 'd' }] },
  ]);
});

it('offers after too many attempts what there is to offer', () => {
  // Takes two flags, for contacting support and for resetting the password, and answers the number
  // of links followed by the plain text.
  const html = (...can: [boolean, boolean]): string => {
    const element = document.createElement('div');
    // Goes through Angular's sanitizer, so the count shows whether href and role are still there
    // afterwards.
    element.innerHTML =
      DomSanitizer.sanitize(SecurityContext.HTML, CoreLoginHelper.buildExceededAttemptsHTML(...can)) ?? '';
    return `${element.querySelectorAll('a[href="#"][role="button"]').length} ${element.textContent}`;
  };
  // Only the password reset is a link; support is mentioned as plain text, which is why the count
  // is 0 when support is all there is.
  expect(html(true, true)).toBe(
    '1 Having trouble logging in? You can reset your password or contact the site’s support.',
  );
  expect(html(false, true)).toMatch(/^1 .*reset your password\.$/);
  expect(html(true, false)).toMatch(/^0 .*support for help\.$/);
  // Nothing to offer gives an empty text, not an introduction without a suggestion.
  expect(html(false, false)).toBe('0 ');
});
